/*
 * Joins the HTTP server to the code that answers: each request goes through one callback into the
 * answers object, and the public class only forwards to this hidden pair.
 */
#include "backend/Backend.h"

#include "backend/Answers.h"
#include "backend/HttpServer.h"

struct Backend::Server {
    explicit Server(const Options& options) : answers(options), http(web(options)) {}

    backend::HttpServer::Options web(const Options& options) {
        backend::HttpServer::Options web;
        web.port = options.port, web.open = options.open, web.log = options.log;
        web.patience = options.patience;
        web.answer = [this](const backend::Request& request) { return answers.answer(request); };
        return web;
    }

    // Declared before the server, so it exists before the first request can reach the callback.
    backend::Answers answers;
    backend::HttpServer http; // ends first
};

Backend::Backend(const Options& options) : server_(std::make_unique<Server>(options)) {}
// Defaulted here because unique_ptr can delete Server only where that type is complete.
Backend::~Backend() = default;
int Backend::port() const { return server_->http.port(); }
// The path is appended as it is, so it must bring its own leading slash.
std::string Backend::url(std::string_view path) const { return "http://127.0.0.1:" + std::to_string(port()) + std::string(path); }
void Backend::stop() { server_->http.stop(); }
