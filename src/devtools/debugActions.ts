/*
 * Builds a fixed table of developer actions, each with labels and, for most, a function that takes
 * one string. Some functions send a request to the server. Others work inside the client: they
 * hand made-up messages to the usual receive handlers, overwrite the data of a logic object, open
 * panels or flip global switches. Loading the module only builds the table, and nothing is sent or
 * changed until a function is called. The effects land in objects shared with the rest of the
 * game, so they outlast the call.
 */
import { ActivityLogic } from '../activity/ActivityLogic';
import { BattleLog } from '../battle/sim/BattleLog';
import { BattleViewConfig } from '../battle/view/BattleViewConfig';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { MinisterLogic } from '../court/MinisterLogic';
import { timer } from '../engine/Timers';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { ReputationLogic } from '../player/ReputationLogic';
import { decode, encode } from '../proto/codec';
import { Proto } from '../proto/Proto';
import { ChatLogic } from '../social/ChatLogic';
import { recvPushNotice } from '../social/notices';

const { API } = Proto;
/**
 * Repeated taps give the time scales 1, 2, 4, 8 and then 1 again, because 8 is no longer below
 * this limit.
 */
const MAX_SPEED = 8;
const SHOP_ACTIVITY = 12;
/**
 * The keys are matched exactly, so "ss" is not found. No quality may have the value 0, which
 * `raiseQuality` uses for unknown letters.
 */
const QUALITY_BY_LETTERS: Record<string, number> = { A: 3, S: 4, SS: 5, SSS: 6 };

export interface DebugAction {
  msgType: string;
  /**
   * Same as `msgType` unless the entry passes its own text. The two entries that do so use it to
   * show which argument to type.
   */
  msgReanme: string;
  /** English name of the action. */
  says: string;
  /**
   * The argument is raw text. Entries that need a number convert it themselves.
   */
  run?: (argument: string) => unknown;
}

/** Adds a test group to the player's groups, as if the server had sent it. */
function addGroup(uid: number, name: string, heroStr: string, more = {}): void {
  // `more` is spread last, so it can add fields such as `state` or replace the first three.
  const body = { playerGroups: { uid, name, heroStr, ...more } };
  // The round trip through the codec gives the handler a decoded message instead of a plain
  // literal.
  PlayerGroupsLogic.recvGroupsAddGroupReq(
    decode('ProtoGroups.GroupsAddGroupResp', encode('ProtoGroups.GroupsAddGroupResp', body)),
  );
}

/** Raises all heroes of a quality, such as "SS", to the next one. */
function raiseQuality(letters: string): void {
  // `Object.hasOwn` keeps inherited names such as "constructor" from counting as a quality.
  const currentQuality = Object.hasOwn(QUALITY_BY_LETTERS, letters) ? QUALITY_BY_LETTERS[letters] : 0;
  // 0 sends nothing. "SS" sends 5 as the current quality and 6 as the target.
  if (currentQuality)
    Requests.send(API.ProtoHero_OnekeyUpgradeQualityReq, { currentQuality, targetQuality: currentQuality + 1 });
}

/** Gives the first office at the court to the player, the others to test players, and opens the court's panel. */
function fillCourt(): void {
  // Pairs of key and record, as the `Map` constructor expects. Row 3, for example, gets 3 as its
  // player's uid.
  const posts = TemplateReader.getTemplateArray(TemplateReader.MINISTER).map(({ id }) => [
    id,
    {
      id,
      lastOperTime: 0,
      playerUID: id === 1 ? CharData.playerUid : id,
      playerName: `名称${id}`,
      playerHeadInfo: String(CharData.m_headId),
    },
  ]);
  // Replaces the whole map, so earlier holders are gone. This has to come before the panel opens,
  // so that the new data is already in place.
  Object.assign(MinisterLogic.inst, { m_mapData: new Map(posts as [number, { playerUID: number }][]) });
  openPanel(PanelManageIdx.COMMON_MINISTER, { playerUID: 1, playerName: '目标' });
}

/**
 * Returns a function, because the table calls `showRank` while it is being built. Opening the
 * panel directly would do so on loading.
 */
const showRank = (lastTemID: number, curTemID: number) => () =>
  openPanel(PanelManageIdx.MILITARY_STAR, { lastTemID, curTemID });
/**
 * Passes the notice straight to its receiver, without the server. The long banner's single
 * parameter has 174 characters: two, repeated 87 times.
 */
const banner = (noticeId: number, textParams: string[]) =>
  recvPushNotice({ noticeId, noticeParam: '', textParams, noticeTime: 0n });

/**
 * `msgReanme` comes last so that most entries can omit it.
 */
const action = (msgType: string, says: string, run?: DebugAction['run'], msgReanme = msgType): DebugAction => ({
  msgType,
  msgReanme,
  says,
  run,
});

/** Actions in the order in which the panel lists them. Actions without `run` are placeholders: a tap does nothing. */
export const DEBUG_ACTIONS: readonly DebugAction[] = [
  action('升品', 'Raise quality', raiseQuality, '需要升品类型(A/S/SS/SSS)'),
  action(
    '副本设置关卡',
    'Instance stage',
    (data) => Requests.send(API.ProtoPlayer_PlayerGmModifyFbLayerReq, { data }),
    '副本关卡(例901:5)(901沙场902经典906神境\n909历练911组队915寻宝920西域)',
  ),
  action('清理玩家缓存数据', "Forget a player's device data", (uid) =>
    GameLocalStorage.clearByPlayerUid(Number(uid), true),
  ),
  action('打开界面', 'Open a panel', (id) => ManageBasis.PanelManage.showPanel(Number(id))),
  action('讨伐-初始化', 'Crusade: begin'),
  action('讨伐-更新', 'Crusade: update'),
  action('讨伐-详细信息', 'Crusade: long banner', () => banner(2021, ['测试'.repeat(87)])),
  action('跨服-测试数据', 'Three banners', () => [0, 1, 2].forEach((k) => banner(2004, [`1${k}`, `2${k}`, `3${k}`]))),
  action('测试活动购买状态', 'Offers left to buy', () => {
    // The template's id selects the activities, but the call takes the activity's own id. Several
    // activities may share the template.
    for (const { activityId, temActivityDefine } of ActivityLogic.inst.m_mapAcivity.values())
      if (temActivityDefine.id === SHOP_ACTIVITY) ActivityLogic.isActionBuyState(activityId);
  }),
  action('修改服务器类型-0本服/1跨服', 'Kind of server'),
  action('修改账号-根据创角天数', 'Age of the account in days', (day) =>
    Requests.send(API.ProtoPlayer_PlayerFastCreateAccountReq, { day: Number(day) }),
  ),
  action('开启王国宝藏', 'Open the kingdom treasure', () =>
    Requests.send(API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureTestReq),
  ),
  action('清理充值数据', 'Forget all payments', () => Requests.send(API.ProtoActivity_TestClearPayDataReq)),
  action('Announce', 'Notice', () => openPanel(PanelManageIdx.COMMON_NOTICE, { noticeID: 1009 })),
  action('PlayerGroupsLogic-Add1', 'Group at home', () =>
    addGroup(1, '队伍1', '504469,504467,504493,504468,505748,-1'),
  ),
  action('PlayerGroupsLogic-Add2', 'Group on the way', () =>
    addGroup(2, '队伍2', ' 504490,507612,504486,504463,504519,-1', { state: 1, secstate: 2, param: '1' }),
  ),
  action('COMMON_GROUP_DISPATCH', 'Dispatch'),
  action('声望初始化', 'Reputation anew', () => ReputationLogic.recvGetInfo({ nowLv: 1, nowExp: 0 })),
  action('称号初始化', 'Chat: orientation of the page', () =>
    ChatLogic.sendChatInfo({ type: 2, text: `(${hostPage.orientation})` }),
  ),
  action('官职初始化', 'Fill the court', fillCourt),
  action('游戏加速', 'Time runs faster', () => (timer.scale = timer.scale < MAX_SPEED ? timer.scale * 2 : 1)),
  action('战斗跳过', 'Skip battles', () => (BattleViewConfig.JUMP = !BattleViewConfig.JUMP)),
  action('修改军团等级', 'Legion level', (lv) =>
    Requests.send(API.ProtoFaction_FactionModifyFactionLvReq, { lv: Number(lv) }),
  ),
  action('初始化军团每日任务', 'Legion missions', LegionLogic.recvDailyMission),
  action('领取军团每日任务', 'Claim a legion mission'),
  action('战斗LOG', 'Battle log', () => (BattleLog.OPEN = !BattleLog.OPEN)),
  action('军衔-初始化', 'Rank: a star', showRank(101, 102)),
  action('军衔-升星', 'Rank: promotion', showRank(203, 300)),
  action('军衔-领奖', 'Rank: other promotion', showRank(103, 201)),
];
