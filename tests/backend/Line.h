#pragma once
// A connection that may say anything.

#include <cerrno>
#include <cstdint>
#include <cstdlib>
#include <string>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

class Line {
public:
    explicit Line(int port, const std::string& from = "127.0.0.1", int seconds = 5) : socket_(socket(AF_INET, SOCK_STREAM, 0)) {
        const timeval patience{seconds, 0};
        for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(socket_, SOL_SOCKET, way, &patience, sizeof patience);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        inet_pton(AF_INET, from.c_str(), &place.sin_addr);
        bind(socket_, reinterpret_cast<sockaddr*>(&place), sizeof place);
        place.sin_port = htons(static_cast<std::uint16_t>(port)), place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        connect(socket_, reinterpret_cast<sockaddr*>(&place), sizeof place);
    }
    Line(const Line&) = delete;
    ~Line() { close(socket_); }
    bool say(const std::string& text) const { return send(socket_, text.data(), text.size(), MSG_NOSIGNAL) == std::ssize(text); }
    bool isOpen() const {
        char next;
        const ssize_t size = recv(socket_, &next, 1, MSG_PEEK | MSG_DONTWAIT);
        return size > 0 || (size < 0 && errno == EAGAIN);
    }
    // The answer's code; 0: the server ended the connection; -1: it is still waiting.
    int code() const {
        char text[512];
        const ssize_t size = recv(socket_, text, sizeof text - 1, 0);
        if (size <= 0) return size == 0 || errno == ECONNRESET ? 0 : -1;
        text[size] = 0;
        return std::atoi(text + 9);
    }

private:
    int socket_;
};
