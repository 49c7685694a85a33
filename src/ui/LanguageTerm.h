#pragma once
// Terms that the code itself names: the member's name is the key of the text in Localization/terms.csv. Numbered families append
// a number from 1 to the name: loading tips, chapter titles, descriptions of tasks and achievements.

#include <string>

#include "engine/Names.h"
#include "engine/ui/Localization.h"

NAMED_ENUM(LanguageTerm, 加载界面Tips, 每日任务, 每日任务描述, 成就, 成就描述, 开, 关, 高, 中, 飞行时间, 撞翻, 完美氮气, 安全行驶,
           城市破坏, 惊险超车, 水平螺旋, 桶滚, 认证成功, 认证失败, 钻石不足 = 21, 你不能返回, 无效的兑换码 = 24, 名字不能为空,
           你获得了车, 任务完成, 成就达成, 维修完毕, 获得金币, 获得钻石, 所有奖励将在明天重置, 参加比赛来获取奖励, 关卡类型1,
           关卡类型2, 关卡类型3, 关卡类型4, 关卡类型5, 关卡类型说明, 仅限该等级车, 仅仅, 东京, 里约, 纽约, 伦敦, 章节, 正在加载,
           加载完成, 最好排名, 最好时间, 任意车, 赌场规则, 完成比赛名次, 需要驾驶级别, S级车, 尚未达到解锁条件, 登录, 登出, 购买,
           应用, 金币不足, 公路66, 冰岛, 通用的, 改装界面, 多少名被淘汰, 试驾车操作提示, 段位青铜, 段位白银, 段位黄金, 段位铂金,
           段位钻石, 段位冠军, 段位总冠军, 排气不兼容, 后包不兼容, 最好, Text_DoubleTap, Text_TapNitro, Text_TapBrake,
           Text_UnlockSuccess, Btn_Text_Diamond, Btn_Text_Gold, 钥匙, 你, 天, 时, 分, 秒, Daily_Text_Day, 结束, 赛季,
           解锁活动关卡, 活动已结束, 新记录, DailyTask, 解锁提示3, 解锁提示2, 解锁提示4, tutorial_add2, Text_TapDrift, 预下载提示,
           解锁提示5, 兑换码提示1, 兑换码提示2, 兑换码错误提示)

inline std::string translate(LanguageTerm term) { return Localization::translate(nameOf(term)); }
