import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { askWhenDue } from '../core/askWhenDue';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { Setting, type SettingId } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TaskStatus } from '../core/TaskStatus';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import type { Messages } from '../proto/gen/messages';
import { Proto, type Reply } from '../proto/Proto';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { showRewards } from '../ui/widgets/showRewards';
import { goToCity } from '../worldmap/goToCity';
import * as crusades from './crusades';
import { dayBuffNews } from './dayBuffNews';
import { jobBenefits } from './jobBenefits';
import { LegionBaseInfo } from './LegionBaseInfo';
import { LegionBossData } from './LegionBossData';
import { LegionData } from './LegionData';
import { LegionHarvestData } from './LegionHarvestData';
import { LegionInteriorGiftData, LegionInteriorHelpData } from './LegionInteriorData';
import { LegionListData } from './LegionListData';
import { LegionMemberData } from './LegionMemberData';
import { LegionMission_Daily } from './LegionMission_Daily';
import { LegionMission_Person } from './LegionMission_Person';
import { formatLegionFlagName, formatLegionName, updateLeginFlag } from './legionNames';
import {
  barracksArmy,
  createLegionApplyListData,
  createLegionTaskRaceRanking,
  crusade,
  crusadeDetail,
  raceOf,
} from './legionRecords';
import { LegionSkillData } from './LegionSkillData';
import type { Job } from './rules';

const { API } = Proto;
const E = GameEventType;

const JOIN_PAUSE = 601032;
const DISMISS_LATER = 601493;
const NOT_IN_CONTEST = 601420;
const IMPEACHED = 601345;
const CALL_FOR_RECRUITS = 601494;
const RECRUIT_SHARE = 1127020;
const GIFT_BOXES: SettingId = 601004;
const HELPED = { build: 601103, upgrade: 601104, research: 601105 } as const;
const MAIN_CITY = 601548;
const DECLARED = 601371;
const DECLARED_AND_RALLIED = 601370;
const RALLY_ON_OWN = 1106037;
const GO_TO_RALLY = 1106029;
const ARMIES = { none: 601362, all: 601361, some: 601242 } as const;
const HEROES_SENT = 601700;
const [SKILL_LOCKED, SKILL_UNLOCKED] = [601080, 601081] as const;
/** The name under which missions are reported. */
const MISSION = '军团任务';
const RECRUIT_DAYS = 3;
const ACTIVITIES_OF_LEGIONS = 930007;

type Wire<Name extends string> = Messages[Extract<keyof Messages, `ProtoFaction.${Name}`>];

/** Asks and hears everything about the player's legion, and names legions for everybody. */
export class LegionLogic {
  static readonly formatLegionName = formatLegionName;
  static readonly formatLegionFlagName = formatLegionFlagName;
  static readonly updateLeginFlag = updateLeginFlag;
  static readonly isTFShowRedDot = crusades.isTFShowRedDot;
  static readonly isTFShowCreateRedDot = crusades.isTFShowCreateRedDot;
  static readonly getViewTFState = crusades.getViewTFState;
  static readonly setViewTFState = crusades.setViewTFState;
  static readonly getTFShowBubbleState = crusades.getTFShowBubbleState;

  static receiveLogin(): void {
    GameEventManager.on(E.EVERY_DAY_RESET, LegionLogic, LegionLogic.newDay);
    GameEventManager.on(E.REQUEST_FAILED, LegionLogic, LegionLogic.refused);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(LegionLogic);
    LegionData.AllLegionSimpleInfo = {};
    LegionData.m_nFactionLeaveNum = LegionData.HarvestTime = 0;
  }

  /** What may be done so often a day may be done again. */
  private static newDay(): void {
    if (!LegionData.isHaveLegion()) return;
    LegionLogic.sendUpdateInfo();
    LegionLogic.askMissions();
  }

  private static askMissions(): void {
    LegionLogic.sendGetFactionMission();
    LegionLogic.sendGetPersonMissionInfo();
    LegionLogic.sendGetPrestigeInfo();
  }

  /** The flag that the editor has already shown is not flown. */
  private static refused(code: number, _errno: number, flag: unknown): void {
    if (code !== API.ProtoFaction_FactionSetFlagReq) return;
    LegionData.inst.m_strFlagInfo = String(flag);
    GameEventManager.event(E.LEGION_INTERIOR_FLAG_UPDATE);
  }

  // All legions

  static sendGetAllLegionInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetFactionSimpleInfoReq);
  }

  static recvGetAllLegionInfo(reply: Reply<'ProtoFaction_FactionGetFactionSimpleInfoReq'>): void {
    LegionData.AllLegionSimpleInfo = Object.fromEntries(
      Object.entries(reply.factionSimpleInfoMap).map(([uid, info]) => [
        uid,
        new LegionBaseInfo().init(Number(uid), info),
      ]),
    );
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetFactionSimpleInfoReq, reply);
  }

  static sendGetMaxPowerFactionLeader(): void {
    Requests.send(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq);
  }

  static recvGetMaxPowerFactionLeader(reply: Reply<'ProtoFaction_FactionGetMaxPowerFactionLeaderReq'>): void {
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetMaxPowerFactionLeaderReq, reply);
  }

  /** The legions that hold cities, those with most first. */
  static getLegionCityInfo() {
    const counts = new Map<number, number>();
    for (const { m_nLegionID } of ManageBasis.CityData.getAllCity().values())
      if (m_nLegionID) counts.set(m_nLegionID, (counts.get(m_nLegionID) ?? 0) + 1);
    return [...counts]
      .flatMap(([legionID, value]) => {
        const legion = LegionData.getLegionSimpleInfo(legionID);
        if (!legion) return [];
        const { strName, legionPower, strIconName, strFlagInfo } = legion;
        return [{ legionID, legionName: strName, legionPower, legionFlagName: strIconName, strFlagInfo, value }];
      })
      .sort(LegionLogic.onCitySort);
  }

  static onCitySort(a: { value: number; legionPower: number }, b: { value: number; legionPower: number }): number {
    return b.value - a.value || b.legionPower - a.legionPower;
  }

  /** Rewards without what only members of a legion can use. */
  static screenRewardByLegion(rewards: string): string {
    if (LegionData.isHaveLegion()) return rewards;
    const [fixed, ...choices] = rewards.split('|');
    const isOfLegion = (entry: string) => {
      const [type, id] = entry.split(':').map(Number);
      if (type !== GameDataConfig.COST_TYPE_ITEM) return false;
      return TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === GameDataConfig.ITEM_TYPE_LEGION;
    };
    const kept = splitList(fixed).filter((entry) => !isOfLegion(entry));
    return [kept.join(','), ...choices].join('|');
  }

  // The own legion

  static sendUpdateInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetInfoReq, null, { once: true });
  }

  /** For what ticks find to be due. */
  static updateInfoWhenDue(): void {
    askWhenDue(API.ProtoFaction_FactionGetInfoReq, LegionLogic.sendUpdateInfo);
  }

  static recvGetInfo({ info, leaveNum }: Reply<'ProtoFaction_FactionGetInfoReq'>): void {
    LegionData.m_nFactionLeaveNum = leaveNum;
    if (info) LegionLogic.takeInfo(info);
  }

  private static takeInfo(info: Wire<'FactionInfo'>): void {
    const { inst } = LegionData;
    const [before, mark] = [inst.m_nID, inst.m_nLegionMark];
    inst.init(info);
    GameEventManager.event(E.LEGION_GET_INFO);
    GameEventManager.event(E.LEGION_UPDATE);
    if (!LegionData.isHaveLegion()) return;
    LegionLogic.sendGetBarracksArmy();
    LegionLogic.sendGetInteriorHelpInfo();
    LegionLogic.sendDailyMission();
    if (inst.factionJudge('allowjoin')) LegionLogic.sendGetApplyList();
    // A login asks for these by itself.
    if (inst.m_nID !== before && ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN) {
      LegionLogic.sendGetMember();
      LegionLogic.sendFactionCrusadeCityGetCrusadeCityInfo();
      LegionLogic.askMissions();
    }
    if (inst.m_nLegionMark && inst.m_nLegionMark !== mark) LegionLogic.showNewJob();
  }

  private static showNewJob(): void {
    GameEventManager.event(E.LEGION_JOB_MARK_CHANGE);
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    if (
      SysGameConfig.GUIDE_ONGOING ||
      IsChangeScene ||
      CurrSceneID === SceneType.LOGIN ||
      CurrSceneID === SceneType.BATTLE
    )
      return;
    openPanel(PanelManageIdx.LEGION_JOB_CHANGE);
  }

  static sendCreate(name: string, iconName: string, iconStr: string): void {
    Requests.send(API.ProtoFaction_FactionCreateReq, { name, iconName, iconStr }, { once: true });
  }

  static recvCreate({ info }: Reply<'ProtoFaction_FactionCreateReq'>): void {
    if (info) LegionLogic.takeInfo(info);
    GameEventManager.event(E.LEGION_CREATE);
  }

  static sendShowJoinInfo(): void {
    Requests.send(API.ProtoFaction_FactionShowJoinInfoReq, null, { once: true });
  }

  static recvShowJoinInfo({ power }: Reply<'ProtoFaction_FactionShowJoinInfoReq'>): void {
    openPanel(PanelManageIdx.LEGION_JOIN_TIP, { tab: num(power) });
  }

  static sendCloseJoinInfo(): void {
    Requests.send(API.ProtoFaction_FactionCloseJoinInfoReq);
  }

  // Joining

  static sendGetLegionList(): void {
    Requests.send(API.ProtoFaction_FactionGetListReq);
  }

  static recvGetLegionList({ factions }: Reply<'ProtoFaction_FactionGetListReq'>): void {
    GameEventManager.event(E.LEGION_LIST, [factions.map((info) => new LegionListData(info))]);
  }

  /** State 1 applies, 0 withdraws the application. */
  static sendJoin({ legionUID, state }: { legionUID: number; state: 0 | 1 }): void {
    Requests.send(API.ProtoFaction_FactionJoinReq, { factionUid: legionUID, state }, { once: legionUID });
  }

  static recvJoin({ time, message }: Reply<'ProtoFaction_FactionJoinReq'>): void {
    const left = num(time) - ManageBasis.CharData.time;
    if (left > 0) prompt(JOIN_PAUSE, LegionData.getExitLegionCDText(true), ComFunConfig.frameTime(left));
    if (message) GameEventManager.event(E.LEGION_LIST_UPDATE, message);
    const ofServers = splitList(TemplateReader.getGameConfig(Setting.BONUSES))
      .map((entry) => entry.split('_'))
      .flatMap(([, scope, , , plan]) => (scope === 'cross' && plan ? plan : []));
    LegionLogic.refreshActivities([...ofServers, ...splitList(TemplateReader.getGameConfig(ACTIVITIES_OF_LEGIONS))]);
    LegionLogic.sendActivetGetGiftNewInfo();
  }

  /** Some activities depend on the legion. */
  private static refreshActivities(plans: string[]): void {
    for (const plan of plans) {
      const activity = ManageBasis.ActivityLogic.getDataByPlanID(plan);
      if (activity) ManageBasis.classes.ActivityLogic.sendGetActivityUpdateResultInfo(activity.activityId);
    }
  }

  static sendGetApplyList(): void {
    Requests.send(API.ProtoFaction_FactionGetApplyListReq);
  }

  static recvGetApplyList(reply: Reply<'ProtoFaction_FactionGetApplyListReq'>): void {
    Object.assign(LegionData.inst, {
      m_aryLegionApplyList: reply.applys.map(createLegionApplyListData),
      m_nLegionApplyLimitLevel: reply.limitLv,
      m_nLegionApplyLimitPower: num(reply.limitPower),
      m_bApplyApproval: reply.approve === 1,
    });
    GameEventManager.event(E.LEGION_APPLY_LIST_UPDATE);
  }

  static sendApplyResult({ result, playerUID }: { result: 0 | 1; playerUID: number }): void {
    Requests.send(API.ProtoFaction_FactionApplyResultReq, { result, playerUid: playerUID }, { once: playerUID });
  }

  static sendLimit(limits: { limitLevel: string; limitPower: string; approval: boolean }): void {
    const { limitLevel, limitPower, approval } = limits;
    Requests.send(
      API.ProtoFaction_FactionSetLimitReq,
      { limitLv: Number(limitLevel), limitPower: Number(limitPower), approve: Number(approval) },
      { once: true },
    );
  }

  static recvLimit(): void {
    prompt(Text.DONE);
  }

  // Members

  static sendGetMember(): void {
    Requests.send(API.ProtoFaction_FactionGetMemberReq);
  }

  static recvGetMember({ members }: Reply<'ProtoFaction_FactionGetMemberReq'>): void {
    const { inst } = LegionData;
    inst.m_aryMember = members.map((info) => new LegionMemberData(info));
    const own = inst.m_aryMember.find(({ m_nUID }) => m_nUID === ManageBasis.CharData.playerUid);
    if (own) inst.ownJob = own.m_nJob;
    if (inst.m_nLegionMyMarkFlag) GameEventManager.event(E.LEGION_MY_JOB_MARK_CHANGE);
    GameEventManager.event(E.LEGION_MEMBER);
    if (!own) LegionLogic.forget();
    ManageBasis.CityData.CityIsAtt();
  }

  /** The player has no legion any more. */
  private static forget(): void {
    LegionData.clearData();
    LegionBossData.inst.clearData();
    ManageBasis.CityData.ExitLegionCityUp();
    GameEventManager.event(E.LEGION_EXIT);
  }

  static sendExit(): void {
    Requests.send(API.ProtoFaction_FactionExitReq, null, { once: true });
  }

  static recvExit({ time }: Reply<'ProtoFaction_FactionExitReq'>): void {
    const left = num(time) - ManageBasis.CharData.time;
    if (left > 0) {
      prompt(Text.LEAVE_LATER, ComFunConfig.frameTime(left));
      return;
    }
    LegionLogic.forget();
    ManageBasis.CityData.CityIsAtt();
    LegionLogic.refreshActivities(splitList(TemplateReader.getGameConfig(ACTIVITIES_OF_LEGIONS)));
  }

  static sendKickOut({ uid }: { uid: number }): void {
    if (ManageBasis.classes.DynastyLogic.inst.getOwnData()) prompt(NOT_IN_CONTEST);
    else Requests.send(API.ProtoFaction_FactionKickFactionMemberReq, { playerUid: uid }, { once: uid });
  }

  static recvKickOut({ time, playerUid }: Reply<'ProtoFaction_FactionKickFactionMemberReq'>): void {
    const left = num(time) - ManageBasis.CharData.time;
    if (left > 0) {
      prompt(DISMISS_LATER, ComFunConfig.frameTime(left));
      return;
    }
    const { inst } = LegionData;
    const at = inst.m_aryMember.findIndex(({ m_nUID }) => m_nUID === num(playerUid));
    if (at < 0) return;
    inst.m_aryMember.splice(at, 1);
    GameEventManager.event(E.LEGION_MEMBER);
  }

  // Posts

  static sendImpeach(): void {
    Requests.send(API.ProtoFaction_FactionImpeachReq, null, { once: true });
  }

  static recvImpeach({ playerName }: Reply<'ProtoFaction_FactionImpeachReq'>): void {
    prompt(IMPEACHED, playerName);
    GameEventManager.event(E.LEGION_IMPEACH_MASTER);
    GameEventManager.event(E.LEGION_MY_JOB_MARK_CHANGE);
  }

  static sendChangeJob(change: { uid: number; regimentJob: number; jobType: number; jobSite: number }): void {
    const { uid, regimentJob, jobType, jobSite } = change;
    Requests.send(
      API.ProtoFaction_FactionChangeJobReq,
      { playerUid: uid, jobTitle: regimentJob, jobType, jobSite },
      { once: uid },
    );
  }

  static recvChangeJob({ playerUid, jobTitle, jobType, jobSite }: Reply<'ProtoFaction_FactionChangeJobReq'>): void {
    prompt(Text.DONE);
    const member = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === num(playerUid));
    if (!member) return;
    Object.assign(member, { m_nJob: jobTitle, m_nJobType: jobType, m_nJobSite: jobSite });
    GameEventManager.event(E.LEGION_MEMBER);
  }

  /** Takes a seat that nobody holds; uid 0. */
  static sendChallengeJob(uid: number, jobType: number, jobSite: number, job: number): void {
    Requests.send(
      API.ProtoFaction_FactionChallengeJobReq,
      { challengeUid: uid, challengeJobType: jobType, challengeJobSite: jobSite, challengeJobTitle: job },
      { once: true },
    );
  }

  static sendChangeJobGetType(jobGetType: number): void {
    Requests.send(API.ProtoFaction_FactionChangeJobGetTypeReq, { jobGetType }, { once: true });
  }

  static sendChangeJobMark(): void {
    LegionData.inst.m_nLegionMark = '';
    Requests.send(API.ProtoFaction_FactionChangeJobMarkReq);
  }

  static sendGetJobSalary(): void {
    Requests.send(API.ProtoFaction_FactionGetJobSalaryReq, null, { once: true });
  }

  static recvGetJobSalary(reply: Reply<'ProtoFaction_FactionGetJobSalaryReq'>): void {
    showRewards(reply.rewardStr);
    [, LegionData.inst.m_nNextJobSalaryTime] = LegionData.today();
    GameEventManager.event(E.LEGION_JOB_SALARY_UPDATE, reply);
  }

  /** What the player's post brings him, a line for each. */
  static getLegionJobWerfInfo(bars = false): string[] {
    const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, ManageBasis.classes.CityData.getFameID());
    const { ownJob } = LegionData.inst;
    if (!fame || !ownJob) return [];
    const end = bars ? '|' : '\n';
    const { wages, levy, buildings } = jobBenefits(fame, ownJob as Job, end);
    return [wages, levy, buildings && end + buildings].filter(Boolean);
  }

  /** The benefits of the player's post float over the screen. */
  static showJobChange(): void {
    const [first = '', second = '', third = ''] = LegionLogic.getLegionJobWerfInfo();
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'fadeIn',
      x: GameConfig.width / 2,
      y: GameConfig.height / 2 + 200,
      mapParam: {
        aryItem: TemplateReader.getLanguageById2(Text.POST_BENEFITS, first, second, third)
          .split('\n')
          .filter(Boolean)
          .map((des) => ({ des, moveType: 3 })),
      },
    });
    LegionData.inst.m_nLegionMyMarkFlag = false;
  }

  // Recruits

  /** Calls for recruits in the world's channel. */
  static sendResetRecruit(): void {
    Requests.send(API.ProtoFaction_FactionRecruitReq, null, { once: true });
  }

  static recvResetRecruit({ lastRecruitTime }: Reply<'ProtoFaction_FactionRecruitReq'>): void {
    LegionData.inst.m_nRecruitNextTime = num(lastRecruitTime);
    GameEventManager.event(E.LEGION_UPDATE);
  }

  /** In the first days of a server whoever may is asked once a day to call for recruits. */
  static popRecruitTip(): boolean {
    const { inst } = LegionData;
    const now = ManageBasis.CharData.time;
    const key = inst.m_nID + SysGameConfig.GAME_STORAGE_LEGION_POPUP_RECRUIT;
    const last = Number(GameLocalStorage.getItem(key));
    const enough = Math.round((numberSetting(RECRUIT_SHARE) / 1000) * (inst.levelRow?.max ?? 0));
    if (
      TimeUtil.getTimeDiffDay(ManageBasis.CharData.OpenSeverTimeStamp, now) >= RECRUIT_DAYS ||
      (last && TimeUtil.isSameDay(last, now)) ||
      inst.m_aryMember.length >= enough ||
      !inst.factionJudge('worldInvite') ||
      now <= inst.legionRecruitTime
    )
      return false;
    GameLocalStorage.setItem(key, Math.floor(now));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 1,
      content: TemplateReader.getLanguageById(CALL_FOR_RECRUITS),
      okHandler: Callback.of(null, LegionLogic.sendResetRecruit),
    });
    return true;
  }

  // Affairs

  private static giftStates(states: readonly number[]) {
    const boxes = splitList(TemplateReader.getGameConfig(GIFT_BOXES)).map(Number);
    return states.map((itemValue, i) => ({ itemID: boxes[i] ?? 0, itemValue }));
  }

  static recvInteriorInfo({ logs, states, giftLogs, rank }: Reply<'ProtoFaction_FactionInteriorInfoReq'>): void {
    const { inst } = LegionData;
    Object.assign(inst.m_sLegionInteriorData, {
      m_aryLog: logs,
      m_aryGiftState: LegionLogic.giftStates(states),
      m_aryGiftLog: giftLogs,
    });
    inst.m_nLegionRank = rank;
    GameEventManager.event(E.LEGION_INTERIOR_UPDATE);
  }

  static recvInteriorGift({ state, infos, logs }: Reply<'ProtoFaction_FactionInteriorGiftReq'>): void {
    showRewards(infos.map(({ type, id, num: count }) => `${type}:${id}:${count}`));
    LegionData.inst.m_sLegionInteriorData.m_aryGiftLog = logs;
    LegionLogic.recvInteriorGiftUpdate({ state });
  }

  static recvInteriorGiftUpdate({ state }: Reply<'ProtoFaction_FactionInteriorGiftUpdateReq'>): void {
    LegionData.inst.m_sLegionInteriorData.m_aryGiftState = LegionLogic.giftStates(state);
    GameEventManager.event(E.LEGION_INTERIOR_UPDATE);
  }

  static sendActivetGetGiftNewInfo(): void {
    if (LegionData.isHaveLegion()) Requests.send(API.ProtoFaction_FactionGiftNewInfoReq);
  }

  static recvActivetGetGiftNewInfo({ hasActs }: Reply<'ProtoFaction_FactionGiftNewInfoReq'>): void {
    LegionData.inst.m_sLegionHasActGift = hasActs.map((info) => new LegionInteriorGiftData(info));
    GameEventManager.event(E.LEGION_INTERIOR_GIFT);
  }

  static sendActivetGetGiftNew(giftId: number, uid: number): void {
    Requests.send(API.ProtoFaction_FactionGetGiftNewReq, { giftId, uid }, { once: uid });
  }

  static recvActivetGetGiftNew({ hasActs, rewards }: Reply<'ProtoFaction_FactionGetGiftNewReq'>): void {
    LegionData.inst.m_sLegionNoActGift = [];
    showRewards(rewards);
    LegionLogic.recvActivetGetGiftNewInfo({ hasActs, notActs: [] });
  }

  static sendGetInteriorHelpInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetHelpInfoReq);
  }

  static recvGetInteriorHelpInfo({ exploit, infos }: Reply<'ProtoFaction_FactionGetHelpInfoReq'>): void {
    Object.assign(LegionData.inst.m_sLegionInteriorData, {
      m_nHelpGongxun: exploit,
      m_aryHelp: infos.map((info) => new LegionInteriorHelpData(info)),
    });
    GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
  }

  static sendInteriorHelp(helpId: number[], done: Callback | null = null): void {
    Requests.send(API.ProtoFaction_FactionHelpReq, { helpId }, { once: helpId.join(), context: done });
  }

  static recvInteriorHelp({ exploit, helpId }: Reply<'ProtoFaction_FactionHelpReq'>): void {
    const { m_sLegionInteriorData } = LegionData.inst;
    (Requests.answered as Callback | null | undefined)?.run();
    m_sLegionInteriorData.m_nHelpGongxun = exploit;
    m_sLegionInteriorData.m_aryHelp = m_sLegionInteriorData.m_aryHelp.filter(
      ({ m_nHelpID }) => !helpId.includes(m_nHelpID),
    );
    GameEventManager.event(E.LEGION_INTERIOR_HELP_UPDATE);
  }

  /** Members have sped up a work of the player's. */
  static recvLegionHelpTip({ buildId, techId, buildLv, time }: Reply<'ProtoFaction_FactionHelpTipReq'>): void {
    if (buildId)
      prompt(
        buildLv ? HELPED.upgrade : HELPED.build,
        time,
        TemplateReader.getTemplateById(TemplateReader.BUILD, buildId)?.name,
      );
    else if (techId)
      prompt(HELPED.research, time, TemplateReader.getTemplateById(TemplateReader.TECH_TREE, techId)?.name);
  }

  static sendInteriorNotice(notice: string): void {
    Requests.send(API.ProtoFaction_FactionSetNoticeReq, { notice }, { once: true });
  }

  static recvInteriorNotice({ notice }: Reply<'ProtoFaction_FactionSetNoticeReq'>): void {
    LegionData.inst.m_strNotice = notice;
    GameEventManager.event(E.LEGION_INTERIOR_NOTICE_UPDATE);
  }

  /** `before` comes back if the server refuses. */
  static sendInteriorFlag(iconStr: string, before = LegionData.inst.m_strFlagInfo): void {
    Requests.send(API.ProtoFaction_FactionSetFlagReq, { iconStr }, { once: true, context: before });
  }

  static sendInteriorRename(name: string, iconName: string): void {
    Requests.send(API.ProtoFaction_FactionRenameReq, { name, iconName }, { once: true });
  }

  static recvInteriorRename({ name, iconName }: Reply<'ProtoFaction_FactionRenameReq'>): void {
    Object.assign(LegionData.inst, { m_strName: name, m_strFlagName: iconName });
    GameEventManager.event(E.LEGION_INTERIOR_RENAME_UPDATE);
  }

  // Skills and level

  private static recvSkills({ infos }: Reply<'ProtoFaction_FactionSetSkillStateReq'>): void {
    const { inst } = LegionData;
    for (const info of infos) {
      const known = inst.getSkillData(info.skillId);
      if (known) known.update(info);
      else inst.m_aryLegionSkill.push(new LegionSkillData(info));
    }
    GameEventManager.event(E.LEGION_SKILL_UPDATE);
  }

  static sendSetSkillState({ id, state }: { id: number; state: 0 | 1 }): void {
    Requests.send(
      API.ProtoFaction_FactionSetSkillStateReq,
      { skillId: id, skillState: state },
      { once: id, context: state ? SKILL_UNLOCKED : SKILL_LOCKED },
    );
  }

  /** Also comes by itself, when another member has turned a lock. */
  static recvSetSkillState(reply: Reply<'ProtoFaction_FactionSetSkillStateReq'>): void {
    const done = Requests.answered as typeof SKILL_LOCKED | typeof SKILL_UNLOCKED | undefined;
    LegionLogic.recvSkills(reply);
    if (done) prompt(done, LegionData.inst.getSkillData(reply.infos[0]?.skillId)?.m_temSkill?.name);
  }

  /** Tier 1 to 3. */
  static sendSetSkillDonate({ id, type }: { id: number; type: number }, done: Callback | null = null): void {
    Requests.send(API.ProtoFaction_FactionDonateSkillReq, { skillId: id, type }, { once: true, context: done });
  }

  static recvSkillDonate({ infos, exploit }: Reply<'ProtoFaction_FactionDonateSkillReq'>): void {
    LegionData.inst.m_nOwnGongXun = exploit;
    (Requests.answered as Callback | null | undefined)?.run();
    LegionLogic.recvSkills({ infos });
  }

  static sendGetSkillLog(skillId: number): void {
    Requests.send(API.ProtoFaction_FactionGetSkillLogReq, { skillId });
  }

  /** The whole log of one skill. */
  static recvGetSkillLog({ info }: Reply<'ProtoFaction_FactionGetSkillLogReq'>): void {
    const skill = info && LegionData.inst.getSkillData(info.skillId);
    if (skill) {
      skill.m_aryLog = [];
      skill.update(info);
    }
    GameEventManager.event(E.LEGION_SKILL_LOG_UPDATE);
  }

  static sendFactionUpLv(): void {
    Requests.send(API.ProtoFaction_FactionManualUpgradeReq, null, { once: true });
  }

  static recvFactionUpLv(reply: Reply<'ProtoFaction_FactionManualUpgradeReq'>): void {
    GameEventManager.eventMsg(API.ProtoFaction_FactionManualUpgradeReq, reply);
    GameEventManager.event(E.LEGION_LVUP_UPDATE);
    openPanel(PanelManageIdx.LEGION_UP_LEVEL_INFO);
  }

  static sendGetFactionLvMission(): void {
    Requests.send(API.ProtoFaction_FactionGetLvMissionReq);
  }

  static recvGetFactionLvMission(reply: Reply<'ProtoFaction_FactionGetLvMissionReq'>): void {
    LegionData.inst.m_aryLegionMissionGetLv = reply.missions.map(({ id, reachNum, state }) => ({
      id,
      reachNum: num(reachNum),
      state,
    }));
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetLvMissionReq, reply);
  }

  // The barracks

  static sendGetBarracksArmy(): void {
    Requests.send(API.ProtoFaction_FactionGetBarracksArmyReq);
  }

  static recvGetBarracksArmy({ infos }: Reply<'ProtoFaction_FactionGetBarracksArmyReq'>): void {
    LegionData.inst.m_aryLegionBarracksArmy = infos.map(barracksArmy);
    GameEventManager.event(E.LEGION_BARRACKS_UPDATE);
  }

  static sendGetBarracksLimitHero(): void {
    Requests.send(API.ProtoFaction_FactionGetBarracksLimitHeroReq);
  }

  static recvGetBarracksLimitHero({ limits }: Reply<'ProtoFaction_FactionGetBarracksLimitHeroReq'>): void {
    LegionData.inst.m_mapLegionBarracksLimitHero = limits;
  }

  static sendBarracksDispatch(groupUid: number, heroUid: readonly number[] = []): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(groupUid);
    if (group?.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.NORMAL)
      PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
    Requests.send(API.ProtoFaction_FactionAssembleArmyReq, { groupUid, heroUid: [...heroUid] }, { once: groupUid });
  }

  static sendBarracksDelete(armyUid: number): void {
    Requests.send(API.ProtoFaction_FactionBarracksDeleteReq, { armyUid }, { once: armyUid });
  }

  static recvBarracksDelete({ armyUid }: Reply<'ProtoFaction_FactionBarracksDeleteReq'>): void {
    prompt(Text.TROOPS_WITHDRAWN);
    if (LegionLogic.takeFromBarracks([armyUid])) GameEventManager.event(E.LEGION_BARRACKS_UPDATE);
  }

  private static takeFromBarracks(uids: readonly number[]): number {
    const { inst } = LegionData;
    const before = inst.m_aryLegionBarracksArmy.length;
    inst.m_aryLegionBarracksArmy = inst.m_aryLegionBarracksArmy.filter(({ m_nArmyUID }) => !uids.includes(m_nArmyUID));
    return before - inst.m_aryLegionBarracksArmy.length;
  }

  /** Mode 1 attacks, 2 defends. */
  static sendAdjustArmy({ cityID, aryArmy }: { cityID: number; aryArmy: number[] }, mode: 1 | 2): void {
    Requests.send(
      API.ProtoFaction_FactionAdjustArmyReq,
      { cityId: cityID, armyUid: aryArmy, patchType: mode },
      { once: cityID },
    );
  }

  static recvAdjustArmy({ armyUid, notAdjust, errorArmyUid }: Reply<'ProtoFaction_FactionAdjustArmyReq'>): void {
    const moved = LegionLogic.takeFromBarracks(armyUid);
    const failed = notAdjust.length + LegionLogic.takeFromBarracks(errorArmyUid);
    if (moved || failed) prompt(!moved ? ARMIES.none : !failed ? ARMIES.all : ARMIES.some, moved, failed);
    GameEventManager.event(E.LEGION_BARRACKS_UPDATE);
  }

  static sendGetDispatchInfo(cityId: number): void {
    Requests.send(API.ProtoFaction_FactionGetDispatchInfoReq, { cityId });
  }

  static recvGetDispatchInfo(reply: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>): void {
    GameEventManager.event(E.LEGION_CITY_DISPATCH_UPDATE, reply);
  }

  // Cities

  static sendDeclareWar({ cityID, isFire = false }: { cityID: number; isFire?: boolean }): void {
    Requests.send(API.ProtoFaction_FactionDeclareWarReq, { cityId: cityID, fire: Number(isFire) }, { once: cityID });
  }

  static recvDeclareWar({ cityId, fire }: Reply<'ProtoFaction_FactionDeclareWarReq'>): void {
    prompt(fire ? DECLARED_AND_RALLIED : DECLARED, nameOfCity(cityId));
  }

  /** Calls the legion to a city, or calls it off with 0. */
  static sendFire({ cityID, fire }: { cityID: number; fire: number }): void {
    const city = ManageBasis.CityData.getCityInfo(cityID);
    if (!ManageBasis.classes.CityData.isNormalCity(cityID)) return;
    const send = () =>
      void Requests.send(API.ProtoFaction_FactionFireOnCityReq, { cityId: cityID, fireOrNot: fire }, { once: cityID });
    if (!fire || !city?.isMyLegion()) send();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: 1,
        content: TemplateReader.getLanguageById(RALLY_ON_OWN),
        okHandler: Callback.of(null, send),
      });
  }

  static recvFire({ fireTimes, cityId, playerUid }: Reply<'ProtoFaction_FactionFireOnCityReq'>): void {
    LegionData.inst.m_nJihuoValue = fireTimes;
    const { CurrSceneID, IsChangeScene } = ManageBasis.SceneManage;
    if (
      SysGameConfig.GUIDE_ONGOING ||
      IsChangeScene ||
      CurrSceneID === SceneType.LOGIN ||
      CurrSceneID === SceneType.BATTLE
    )
      return;
    if (!nameOfCity(cityId) || num(playerUid) === ManageBasis.CharData.playerUid) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 1,
      content: TemplateReader.getLanguageById2(GO_TO_RALLY, nameOfCity(cityId)),
      okHandler: Callback.of(null, () => LegionLogic.jumpJHCity(cityId)),
    });
  }

  static readonly jumpJHCity = goToCity;

  static sendGiveUp({ cityID }: { cityID: number }): void {
    Requests.send(API.ProtoFaction_FactionGiveUpCityReq, { cityId: cityID }, { once: cityID });
  }

  static recvGiveUp(reply: Reply<'ProtoFaction_FactionGiveUpCityReq'>): void {
    GameEventManager.eventMsg(API.ProtoFaction_FactionGiveUpCityReq, reply);
  }

  static sendSetMainCity(cityId: number): void {
    Requests.send(API.ProtoFaction_FactionSetMainCityReq, { cityId }, { once: true });
  }

  static recvSetMainCity({ cityId, random, resetTime }: Reply<'ProtoFaction_FactionSetMainCityReq'>): void {
    const { inst } = LegionData;
    if (cityId !== inst.m_nMainCityID && !random) prompt(MAIN_CITY, nameOfCity(cityId));
    Object.assign(inst, { m_nMainCityID: cityId, m_nMainCityResetTime: num(resetTime) });
    GameEventManager.event(E.LEGION_MAIN_CITY_UPDATE);
  }

  /** 0 levies all cities. */
  static sendHarvest(cityId = 0): void {
    Requests.send(API.ProtoFaction_FactionHarvestReq, { cityId }, { once: cityId });
  }

  /** Also comes by itself, without a reward. */
  static recvHarvest({ infos, time, rewardStr }: Reply<'ProtoFaction_FactionHarvestReq'>): void {
    LegionData.HarvestTime = num(time);
    for (const info of infos) LegionData.inst.m_mapLegionHarvest[info.cityId] = new LegionHarvestData(info);
    showRewards(rewardStr);
    GameEventManager.event(E.LEGION_HARVEST_UPDATE);
  }

  static isHarvestShowRedDot(): boolean {
    if (!LegionData.isHaveLegion()) return false;
    if (!ManageBasis.CrossServerLogic.isCrossService()) return LegionData.isHarvestShowRedDot();
    return [...ManageBasis.CityData.getAllCity()].some(
      ([id, city]) =>
        city.isMyLegion() &&
        (LegionData.inst.m_mapLegionHarvest[id]?.getCrossHarvestValue() ?? 0) > 0 &&
        city.resourcePercentageValue() > 0,
    );
  }

  static sendGetSpecialtyBox(): void {
    Requests.send(API.ProtoFaction_FactionGetSpecialtyBoxReq, null, { once: true });
  }

  static recvGetSpecialtyBox(reply: Reply<'ProtoFaction_FactionGetSpecialtyBoxReq'>): void {
    showRewards(reply.rewardStr);
    [, LegionData.inst.m_nNextSpecialtyRewardTime] = LegionData.today();
    GameEventManager.event(E.LEGION_SPECIALTY_BOX_UPDATE, reply);
  }

  /** A skill of the legion, or one of the player's own, in the city's war. */
  static sendFactionUseDayBuff(id: number, factionSkill = true): void {
    Requests.send(API.ProtoFaction_FactionUseDayBuffReq, { id, factionSkill }, { once: id });
  }

  /** Somebody has used a skill in a war that the player looks at. */
  static recvFactionUseDayBuff(use: Reply<'ProtoFaction_FactionUseDayBuffReq'>): void {
    const news = dayBuffNews(use);
    if (news) prompt(...news);
    const { CityWarLogic } = ManageBasis.classes;
    if (CityWarLogic.cityWarData?.cityId === use.cityId) CityWarLogic.cityWarData.cityTech = use.cityTech;
    GameEventManager.event(E.CITY_SKILL_UPDATE);
    CityWarLogic.skillUser(use);
  }

  // Missions

  static sendDailyMission(): void {
    Requests.send(API.ProtoFaction_FactionDailyMissionReq);
  }

  static recvDailyMission(): void {
    GameEventManager.event(E.LEGION_MISSION_UPDATE);
  }

  static sendGetDailyMissionReward(cityId: number): void {
    Requests.send(API.ProtoFaction_FactionGetDailyMissionRewardReq, { cityId }, { once: cityId });
  }

  static sendGetFactionMission(): void {
    Requests.send(API.ProtoFaction_FactionGetFactionMissionReq);
  }

  static recvGetFactionMission(reply: Reply<'ProtoFaction_FactionGetFactionMissionReq'>): void {
    LegionData.inst.m_pLegionMission_Daily = LegionMission_Daily.of(reply.factionMissions, reply.thisRoundPrestige);
    GameEventManager.event(E.LEGION_MISSION_DAILY_UPDATE);
  }

  static sendGetPublicMission(): void {
    Requests.send(API.ProtoFaction_FactionGetPublicMissionReq);
  }

  static recvGetPublicMission(reply: Reply<'ProtoFaction_FactionGetPublicMissionReq'>): void {
    LegionData.inst.publicMissions = reply.factionMissions;
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetPublicMissionReq, reply);
  }

  static sendDoubleReward(id: number): void {
    Requests.send(API.ProtoFaction_FactionDoubleRewardReq, { id }, { once: id });
  }

  static recvDoubleReward(reply: Reply<'ProtoFaction_FactionDoubleRewardReq'>): void {
    GameEventManager.eventMsg(API.ProtoFaction_FactionDoubleRewardReq, reply);
  }

  static sendGetPersonMissionInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetPersonMissionInfoReq);
  }

  static recvGetPersonMissionInfo(reply: Reply<'ProtoFaction_FactionGetPersonMissionInfoReq'>): void {
    LegionData.inst.m_pLegionMission_Person = LegionMission_Person.of(reply);
    GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
  }

  static sendRefreshPersonMission(): void {
    Requests.send(API.ProtoFaction_FactionRefreshPersonMissionReq, null, { once: true });
  }

  static sendDispatcherMission(id: number, heroUid: string): void {
    Requests.send(API.ProtoFaction_FactionDispatchMissionReq, { id, heroUid }, { once: id });
  }

  static recvDispatcherMission({ id, heroUid, finishTime }: Reply<'ProtoFaction_FactionDispatchMissionReq'>): void {
    const { m_pLegionMission_Person: missions } = LegionData.inst;
    const mission = missions.aryItem.find((one) => one.id === id);
    if (!mission) return;
    mission.finishTime = num(finishTime);
    missions.sendHeroes(mission, heroUid);
    missions.onSort();
    GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
    prompt(HEROES_SENT);
    LegionLogic.reportMission(id, TaskStatus.ACCEPTED);
  }

  static reportMission(id: number, status: TaskStatus): void {
    ManageBasis.DataStatistics.TaskUpload(MISSION, String(id), status);
  }

  static sendGetPersonReward(id: number, type = 0): void {
    Requests.send(API.ProtoFaction_FactionGetPersonRewardReq, { id, type }, { once: id });
  }

  static recvGetPersonReward({ id, rewardStr }: Reply<'ProtoFaction_FactionGetPersonRewardReq'>): void {
    LegionLogic.reportMission(id, TaskStatus.CLAIMED);
    showRewards(rewardStr);
  }

  static sendGetPersonWeekReward(weekId: number): void {
    Requests.send(API.ProtoFaction_FactionGetPersonWeekRewardReq, { weekId }, { once: weekId });
  }

  static recvGetPersonWeekReward({ weekId }: Reply<'ProtoFaction_FactionGetPersonWeekRewardReq'>): void {
    const boxes = TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD).filter(
      ({ type }) => type === 2,
    );
    const at = boxes.findIndex(({ id }) => id === weekId);
    if (at < 0) return;
    LegionData.inst.m_pLegionMission_Person.aryState[at] = 1;
    showRewards(boxes[at].rewards);
    GameEventManager.event(E.LEGION_MISSION_PERSON_UPDATE);
  }

  /** 0 without a legion, 1 while the day still brings missions, 2 when heroes are back. */
  static isMissionPersonRedDot(): 0 | 1 | 2 {
    if (!LegionData.isHaveLegion()) return 0;
    const { completeValue, aryItem } = LegionData.inst.m_pLegionMission_Person;
    const { lv, time } = ManageBasis.CharData;
    const aDay = TemplateReader.getTemplateById(TemplateReader.USERLV, lv)?.factionMissionNum ?? 0;
    if (completeValue < aDay) return 1;
    return aryItem.some(({ aryHeroID, finishTime }) => aryHeroID.length > 0 && finishTime <= time) ? 2 : 0;
  }

  static sendGetPrestigeInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetPrestigeInfoReq);
  }

  static recvGetPrestigeInfo(reply: Reply<'ProtoFaction_FactionGetPrestigeInfoReq'>): void {
    LegionData.inst.m_pLegionMission_Prestige.init(reply);
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeInfoReq);
    GameEventManager.event(E.LEGION_PRESTIGE_TASK);
  }

  static sendGetPrestigeReward(id: number): void {
    Requests.send(API.ProtoFaction_FactionGetPrestigeRewardReq, { id }, { once: id });
  }

  static recvGetPrestigeReward({ id, reward }: Reply<'ProtoFaction_FactionGetPrestigeRewardReq'>): void {
    LegionData.inst.m_pLegionMission_Prestige.strState += `,${id}`;
    showRewards(reward);
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetPrestigeRewardReq);
    GameEventManager.event(E.LEGION_PRESTIGE_TASK);
  }

  static sendGetPrestigeRank(): void {
    Requests.send(API.ProtoFaction_FactionGetPerstigeRankReq);
  }

  static recvGetPrestigeRank(reply: Reply<'ProtoFaction_FactionGetPerstigeRankReq'>): void {
    LegionData.inst.m_pLegionMission_PrestigeRank = {
      aryItem: reply.ranks.map(({ icon, name, prestige, factionUid }) => ({
        head: icon,
        name,
        prestige,
        funcUid: factionUid,
      })),
      selfData: reply.myRankInfo,
      refreshTime: reply.refreshTime,
      settlementTime: reply.settlementTime,
    };
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetPerstigeRankReq);
  }

  // The race and the wars

  static sendTaskGetCityWar(): void {
    Requests.send(API.ProtoFaction_FactionTaskGetCityWarReq);
  }

  static recvTaskGetCityWar({ info, state }: Reply<'ProtoFaction_FactionTaskGetCityWarReq'>): void {
    LegionData.inst.m_sLegionTaskCityWar = {
      m_nCurRewardID: state?.giftId ?? 0,
      m_nCurRewardState: state?.giftState ?? 0,
      aryRanking: info.map(({ rank, playerUid, playerName, factionName, killNum }) => {
        const [itemType, itemID, itemValue] = TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_18, rank)
          .split(':')
          .map(Number);
        return {
          m_nRank: rank,
          m_nPlayerUID: num(playerUid),
          m_strPlayerName: playerName,
          m_strFactionName: factionName,
          m_nKillNum: killNum,
          m_objAwardItem: { itemType, itemID, itemValue },
        };
      }),
    };
    GameEventManager.event(E.LEGION_TASK_UPDATE);
  }

  static recvTaskReceiveCityWarReward({ state, items }: Reply<'ProtoFaction_FactionTaskCityWarRewardReq'>): void {
    const { m_sLegionTaskCityWar: task } = LegionData.inst;
    if (state) Object.assign(task, { m_nCurRewardID: state.giftId, m_nCurRewardState: state.giftState });
    showRewards(rewardTexts(items));
    GameEventManager.event(E.LEGION_TASK_UPDATE);
  }

  static sendTaskGetRaceRank(): void {
    Requests.send(API.ProtoFaction_FactionTaskGetRaceRankReq);
  }

  static recvTaskGetRaceRank({ info, rank, score, race }: Reply<'ProtoFaction_FactionTaskGetRaceRankReq'>): void {
    const { inst } = LegionData;
    Object.assign(inst, {
      m_nLegionTaskRaceOwnRanking: rank,
      m_nLegionTaskRaceOwnScore: score,
      m_aryLegionTaskRaceRanking: info.map(createLegionTaskRaceRanking),
    });
    if (race) inst.m_sLegionTaskRace = raceOf(race);
    GameEventManager.event(E.LEGION_TASK_UPDATE);
  }

  /** From 1 on. */
  static sendTaskReceiveRaceReward(site: number): void {
    Requests.send(API.ProtoFaction_FactionTaskRaceRewardReq, { site }, { once: site });
  }

  static recvTaskReceiveRaceReward({ state, items }: Reply<'ProtoFaction_FactionTaskRaceRewardReq'>): void {
    const race = LegionData.inst.getLegionTaskRace();
    if (race) race.m_aryGiftState = state;
    showRewards(rewardTexts(items));
    GameEventManager.event(E.LEGION_TASK_UPDATE);
  }

  // The turntable

  static sendGetCityWarZPInfo(): void {
    Requests.send(API.ProtoFaction_FactionTurntableInfoReq);
  }

  static recvGetCityWarZPInfo({ turntableMap }: Reply<'ProtoFaction_FactionTurntableInfoReq'>): void {
    LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...turntableMap };
    GameEventManager.event(E.LEGION_ZP_UPDATE);
  }

  static sendGetCityWarZPGetReward(draws: 1 | 10): void {
    Requests.send(API.ProtoFaction_FactionTurntableAwardsReq, { num: draws }, { once: true });
  }

  static recvGetCityWarZPGetReward(reply: Reply<'ProtoFaction_FactionTurntableAwardsReq'>): void {
    LegionData.inst.m_mapLegionBoxLeftNum = { ...LegionData.inst.m_mapLegionBoxLeftNum, ...reply.turntableMap };
    GameEventManager.eventMsg(API.ProtoFaction_FactionTurntableAwardsReq, reply);
    GameEventManager.event(E.LEGION_ZP_UPDATE);
  }

  // Crusades

  static sendFactionCrusadeCityGetCrusadeCityInfo(): void {
    Requests.send(API.ProtoFactionCrusadeCity_CrusadeGetCityInfoReq);
  }

  static recvFactionCrusadeCityGetCrusadeCityInfo(reply: Reply<'ProtoFactionCrusadeCity_CrusadeGetCityInfoReq'>): void {
    LegionData.inst.m_aryTF = reply.crusadeCityInfos.map(crusade).sort(LegionLogic.onSortTF);
    LegionData.inst.m_mapTFFirstCityID = Object.fromEntries(reply.firstCityIds.map((id) => [id, true]));
    GameEventManager.event(E.LEGION_TF_FRIST_CITY);
    GameEventManager.event(E.LEGION_TF_UPDATE);
  }

  static recvFactionCrusadeCityUpdateCrusadeCityInfo({
    crusadeCityInfo,
  }: Reply<'ProtoFactionCrusadeCity_CrusadeUpdateReq'>): void {
    const { m_aryTF } = LegionData.inst;
    if (!m_aryTF || !crusadeCityInfo) return;
    const changed = crusade(crusadeCityInfo);
    const at = m_aryTF.findIndex(({ crusadeCityUid }) => crusadeCityUid === changed.crusadeCityUid);
    m_aryTF.splice(at < 0 ? m_aryTF.length : at, 1, changed);
    m_aryTF.sort(LegionLogic.onSortTF);
    GameEventManager.event(E.LEGION_TF_UPDATE);
  }

  /** The latest start first. */
  static onSortTF(a: { startTime: number; crusadeCityUid: number }, b: typeof a): number {
    return b.startTime - a.startTime || b.crusadeCityUid - a.crusadeCityUid;
  }

  static sendFactionCrusadeCityCreateCrusadeInfo(cityId: number, startTime: number, slogan: string): void {
    Requests.send(API.ProtoFactionCrusadeCity_CrusadeCreateReq, { cityId, startTime, slogan }, { once: true });
  }

  static sendFactionCrusadeCityCallCrusade(crusadeCityUid: number): void {
    Requests.send(API.ProtoFactionCrusadeCity_CrusadeCallReq, { crusadeCityUid }, { once: crusadeCityUid });
  }

  /** Status 1 joins, 2 ignores. */
  static sendFactionCrusadeCityResponseCrusade(crusadeCityUid: number, status: 1 | 2): void {
    Requests.send(API.ProtoFactionCrusadeCity_CrusadeResponseReq, { crusadeCityUid, status }, { once: crusadeCityUid });
  }

  static sendFactionCrusadeCityGetResponseCrusadeDetailedInfo(crusadeCityUid: number): void {
    Requests.send(API.ProtoFactionCrusadeCity_CrusadeGetDetailReq, { crusadeCityUid });
  }

  static recvFactionCrusadeCityGetResponseCrusadeDetailedInfo(
    reply: Reply<'ProtoFactionCrusadeCity_CrusadeGetDetailReq'>,
  ): void {
    LegionData.inst.m_msgTFInfo = crusadeDetail(reply);
    GameEventManager.event(E.LEGION_TF_INFO_UPDATE);
  }

  // Red dots

  static isShowRedDot(): boolean {
    return (
      LegionData.isHelpShowRedDot() ||
      LegionData.isApplyListShowRedDot() ||
      LegionBossData.IsShowRedPoint() ||
      LegionData.isSkillShowRedDot() ||
      LegionData.isTaskRaceShowRedDot() ||
      LegionLogic.isHarvestShowRedDot() ||
      LegionData.isMemberShowRedDot() ||
      LegionData.isMissionShowRedDot() ||
      ManageBasis.TaskLogic.isShowRedDot_Achievement(0) ||
      LegionLogic.isTFShowRedDot() ||
      LegionData.isLegionUpExpMullDot() > 0
    );
  }

  /** The legion's window shows what its tasks have to tell. */
  static updateTaskRedp(): void {
    GameEventManager.event(E.LEGION_TASK_UPDATE);
  }
}

function nameOfCity(id: number): string {
  return TemplateReader.getTemplateById(TemplateReader.CITY, id)?.name ?? '';
}

function rewardTexts(items: readonly { type: number; id: number; num: number }[]): string[] {
  return items.map(({ type, id, num: count }) => `${type}:${id}:${count}`);
}
