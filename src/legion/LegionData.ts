import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { mayInterrupt } from '../core/mayInterrupt';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { LegionCity } from '../worldmap/CityData';
import { LegionBaseInfo } from './LegionBaseInfo';
import type { LegionHarvestData } from './LegionHarvestData';
import { LegionInteriorData, type LegionInteriorGiftData } from './LegionInteriorData';
import type { LegionMemberData } from './LegionMemberData';
import { LegionMission_Daily, MissionKind } from './LegionMission_Daily';
import { LegionMission_Person } from './LegionMission_Person';
import { LegionMission_Prestige } from './LegionMission_Prestige';
import type {
  LegionApplyData,
  LegionBarracksArmyData,
  LegionJobInfosData,
  LegionMission_GetLvItem,
  LegionMission_PrestigeRank,
} from './legionRecords';
import type { CrusadeDetail, CrusadeInfo } from './crusadeRecords';
import type { LegionTaskCityWar, LegionTaskRaceData, LegionTaskRaceRanking } from './raceRecords';
import type { LegionSkillData } from './LegionSkillData';
import {
  exitPause,
  dayAround,
  KING_SIGNS,
  NAME_LENGTH,
  NAME_PRICE,
  NOTICE_LENGTH,
  TAG_LENGTH,
  isUnderWay,
  CITY_MISSIONS,
  COUNTED_CITY_MISSIONS,
  LevelMission,
  PrestigeReward,
} from './rules';
import { isReservedForLeader, Job, JobSystem, mayImpeach, Wage } from './postRules';
import { numberedName } from '../core/numberedName';

type Right = Exclude<keyof TableRows['FACTION_JOB'], 'id' | 'name' | 'power' | 'desc'>;

const HOURS_TEXT = 105199;
const MINUTES_TEXT = 106165;
const SIGN_COLOURS = ['#f1d7cf', '#ffe7b0', '#c98f3a', '#b8422e', '#4f9f7c', '#4677b0', '#9a62c9', '#12161d'];
const MISSION_DONE = 1;

/** State of the reward for a city that the legion has conquered in a crusade. */
export enum CrusadeReward {
  NONE,
  CLAIMABLE,
  CLAIMED,
}

/** Whether the player can raise the legion's level. */
export enum LegionUpgrade {
  /** The player's post does not allow it, or the legion has too little experience or the highest level. */
  NOT_YET,
  /** The legion has enough experience, but not all missions are done. */
  MISSIONS_OPEN,
  READY,
}

/**
 * Argument of `isMissionShowRedDot`: the kind of missions. The numbers from 0 are also the first tabs of the mission
 * window.
 */
enum MissionTopic {
  ANY = -1,
  DAILY,
  PERSONAL,
  PRESTIGE,
}

/** Data of the player's legion, and the public data of all others. The handlers of the legion's messages fill it. */
export class LegionData {
  static readonly LEGION_JOB_1 = Job.LEADER;
  static readonly LEGION_JOB_2 = Job.DEPUTY;
  static readonly LEGION_JOB_3 = Job.CAPTAIN;
  static readonly LEGION_JOB_4 = Job.MEMBER;
  static readonly LEGION_ZHIDU_JUNZHU = JobSystem.APPOINTMENT;
  static readonly LEGION_ZHIDU_YIHUI = JobSystem.CONTEST;
  static readonly LEGION_CHALLENGE_TYPE = 2;
  static readonly LEGION_NAME_LENGTH_MIN = NAME_LENGTH.min;
  static readonly LEGION_NAME_LENGTH_MAX = NAME_LENGTH.max;
  static readonly LEGION_FLAG_NAME_LENGTH_MAX = TAG_LENGTH;
  static readonly LEGION_NOTICE_LENGTH_MAX = NOTICE_LENGTH;
  static readonly LEGION_CREATE_NEED_ITEM_VALUE = NAME_PRICE;

  /** Public data of all legions, by uid. */
  static AllLegionSimpleInfo: Record<string, LegionBaseInfo> = {};
  /** Number of times that the player has left a legion. */
  static m_nFactionLeaveNum = 0;
  /** When the player last collected the resources of the legion's cities (the levy). */
  static HarvestTime = 0;
  private static AryFlagInfomMap: Map<string, string> | null = null;
  private static npc: LegionBaseInfo | null = null;
  private static _inst: LegionData | null = null;

  static get inst(): LegionData {
    return (LegionData._inst ??= new LegionData());
  }

  // Name, level, flag and other properties of the legion
  m_nID = 0;
  m_strName = '';
  m_nLevel = 0;
  m_nExp = 0;
  /** Legion experience that the player can still contribute today. */
  m_nDaySurplusExp = 0;
  /** The legion's flag as "background:sign:colour". */
  m_strFlagInfo = '';
  /** The tag: three letters on the flag. */
  m_strFlagName = '';
  m_strNotice = '';
  /** Time from which the legion can send another recruitment message. */
  m_nRecruitNextTime = 0;
  /** Number of declarations of war that the legion has left. */
  m_nDeclareWarNumber = 0;
  /** When the legion gets a used declaration back; 0 if it has all of them. */
  m_nDeclareWarNextTime = 0;
  /** Number of the player's donations for skills today. */
  m_nSkillDonateCount = 0;
  /** Number of mails that the player has sent to the legion today. */
  m_nMailCount = 0;
  /** Number of missions whose reward the king has doubled today. */
  m_nDoubleRewardTimes = 0;
  /** Today's missions for all legions. */
  publicMissions: Messages['ProtoFaction.MissionInfo'][] = [];
  /** 0 until a new member has seen the welcome window. */
  m_nPopJoinTip = 0;
  m_nLegionRank = 0;
  /** Time from which the player can claim the specialties of the legion's cities. */
  m_nNextSpecialtyRewardTime = 0;
  /** How the legion fills its posts (`JobSystem`). */
  m_nJobGetType: number = JobSystem.CONTEST;
  /** When the leader last changed how posts are filled. */
  m_nChangeJobGetTypeTime = 0;
  /** Time from which the player can claim the wage for his post. */
  m_nNextJobSalaryTime = 0;
  /**
   * Whether the previous holder of the player's post has already received today's wage for it. The player then gets
   * only a member's wage today.
   */
  isPostPaid = false;
  /** When the player joined the legion. */
  m_nJoinFactionTime = 0;
  m_nMainCityID = 0;
  /** Time from which the legion can choose another main city. */
  m_nMainCityResetTime = 0;
  /** How often the legion was called to a city today. */
  m_nJihuoValue = 0;
  /**
   * Last change of the player's post, as "name,contest": who gave him the post, and 1 if he won it in a contest. Empty
   * if no change has to be announced.
   */
  m_nLegionMark = '';
  /** Value of `m_nLegionMark` that was last announced to the player. */
  shownMark = '';
  /** The player's post (`Job`). */
  m_nOwnJob = 0;
  /** All merit that the player has earned in the legion, including what he has spent. */
  m_nOwnGongXun = 0;

  // Members, applicants, missions and other lists of the legion
  m_aryMember: LegionMemberData[] = [];
  m_aryLegionApplyList: LegionApplyData[] = [];
  // Lowest level and power of applicants, and whether an officer must accept them.
  m_nLegionApplyLimitLevel = 0;
  m_nLegionApplyLimitPower = 0;
  m_bApplyApproval = false;
  /** Troop groups that members have placed in the barracks. */
  m_aryLegionBarracksArmy: LegionBarracksArmyData[] = [];
  m_aryLegionSkill: LegionSkillData[] = [];
  /** The legion's journal and gifts, and projects of members that others can speed up. */
  m_sLegionInteriorData = new LegionInteriorData();
  /** Gifts from members that the player can open. */
  m_sLegionHasActGift: LegionInteriorGiftData[] = [];
  /** Ranking of players by the armies that they have defeated in city wars. */
  m_sLegionTaskCityWar: LegionTaskCityWar = { m_nCurRewardID: 0, m_nCurRewardState: 0, aryRanking: [] };
  /** The race between all legions; null until the server has sent it. */
  m_sLegionTaskRace: LegionTaskRaceData | null = null;
  // Ranking of the players in this race.
  m_nLegionTaskRaceOwnRanking = 0;
  m_nLegionTaskRaceOwnScore = 0;
  m_aryLegionTaskRaceRanking: LegionTaskRaceRanking[] = [];
  m_pLegionMission_Daily = new LegionMission_Daily();
  m_pLegionMission_Person = new LegionMission_Person();
  m_pLegionMission_Prestige = new LegionMission_Prestige();
  m_pLegionMission_PrestigeRank: LegionMission_PrestigeRank | null = null;
  /** Missions for the next legion level; null until the server has sent them. */
  m_aryLegionMissionGetLv: LegionMission_GetLvItem[] | null = null;
  /** Levies of the cities by city id. Only used in a season, a contest between servers. */
  m_mapLegionHarvest: Record<string, LegionHarvestData> = {};
  /** How often the legion can still win each box of the wheel of fortune. Null until the server has sent it. */
  m_mapLegionBoxLeftNum: Record<string, number> | null = null;

  // Crusades of the legion (attacks on cities, planned for a fixed hour)
  /** Null until the server has sent the crusades. */
  m_aryTF: CrusadeInfo[] | null = null;
  /** Details of the crusade that the player last selected. */
  m_msgTFInfo: CrusadeDetail | null = null;
  /** Cities whose reward for the first conquest the player has received. */
  m_mapTFFirstCityID: Record<string, boolean> = {};
  /** The last news of each crusade that the player has seen (see `getViewTFState`), by crusade uid. */
  m_mapTFView: Record<string, number> = {};
  /** True until the player has opened the page of the crusades. Their red dot is shown only until then. */
  isTFShowRedDot = true;
  /** True until the player has looked at the race since his login. */
  m_isTaskRaceShowRedDot = true;
  /** Whether the result of a contest for a post still has to be shown. */
  m_nLegionMyMarkFlag = false;

  // Not used: nothing depends on these fields
  m_nFlagID = 0;
  m_nMorale = 0;
  m_nShopBuyCount = 0;
  m_nChallengeTime1 = 0;
  m_nChallengeTime2 = 0;
  m_nChallengeTime3 = 0;
  m_nChallengeTime4 = 0;
  m_mapLegionBarracksLimitHero: Record<string, number> = {};
  m_sLegionNoActGift: LegionInteriorGiftData[] = [];

  static clearData(): void {
    Object.assign(LegionData.inst, new LegionData());
  }

  /** Takes over the legion's data. The server sends them at login and after each change. */
  init(info: Messages['ProtoFaction.FactionInfo']): void {
    this.initMembership(info);
    this.initPosts(info);
    this.initContests(info);
    this.m_nID = info.factionUid;
    this.m_strName = info.name;
    this.m_nLevel = info.lv;
    this.m_nExp = num(info.exp);
    // An empty text means that the flag has not changed.
    if (info.iconStr) this.m_strFlagInfo = info.iconStr;
    this.m_nFlagID = info.factionIconId;
    this.m_strFlagName = info.factionIconName;
    this.m_strNotice = info.notice;
    this.m_nRecruitNextTime = info.lastRecruitTime;
    this.m_nDeclareWarNumber = info.declareWarTimesLeft;
    this.m_nDeclareWarNextTime = info.nextDeclareWarTime;
    this.m_nMorale = info.morale;
    this.m_nDoubleRewardTimes = info.doubleRewardTimes;
    this.m_nLegionRank = info.rank;
    this.m_nMainCityID = info.mainCityId;
    this.m_nMainCityResetTime = info.mainCityResetTime;
    this.m_nJihuoValue = info.fireTimes;
  }

  /** Takes over what the player has earned as a member, and what he can still do and claim today. */
  private initMembership(info: Messages['ProtoFaction.FactionInfo']): void {
    const [today, tomorrow] = LegionData.today();
    const { pageStatus: hasSeenWelcome, exploit: merit, jcount: skillDonations, mcount: sentMails } = info;
    this.m_nJoinFactionTime = info.joinFactionTime;
    this.m_nPopJoinTip = hasSeenWelcome;
    this.m_nOwnGongXun = merit;
    const ownMember = this.m_aryMember.find(({ m_nUID }) => m_nUID === CharData.playerUid);
    if (ownMember) ownMember.m_nLegionMoney = merit;
    this.m_nDaySurplusExp = info.remainExp;
    this.m_nShopBuyCount = info.buyCountday;
    this.m_nSkillDonateCount = skillDonations;
    this.m_nMailCount = sentMails;
    const areSpecialtiesClaimed = info.specialtyBox === 1;
    this.m_nNextSpecialtyRewardTime = areSpecialtiesClaimed ? tomorrow : today;
  }

  /** Takes over the player's post with its wage, and how the legion fills its posts. */
  private initPosts(info: Messages['ProtoFaction.FactionInfo']): void {
    const [today, tomorrow] = LegionData.today();
    this.m_nOwnJob = info.myJobTitle;
    const { jobChangeMark: lastChangeOfPost, myJobSalary: wageState } = info;
    this.m_nLegionMark = lastChangeOfPost;
    const isWageClaimed = wageState === Wage.CLAIMED;
    // The player can claim his wage from this time on.
    this.m_nNextJobSalaryTime = isWageClaimed ? tomorrow : today;
    // If another member has been paid for this post today, only a member's wage is left for the player.
    this.isPostPaid = wageState === Wage.MEMBER_WAGE;
    this.m_nJobGetType = info.jobGetType || JobSystem.CONTEST;
    this.m_nChangeJobGetTypeTime = num(info.changeJobGetTypeTime) / 1000;
  }

  /** Takes over when the player last competed to become deputy (by contribution or power) or captain (likewise). */
  private initContests(info: Messages['ProtoFaction.FactionInfo']): void {
    const seconds = (milliseconds: bigint) => num(milliseconds) / 1000;
    this.m_nChallengeTime1 = seconds(info.challengeTime1);
    this.m_nChallengeTime2 = seconds(info.challengeTime2);
    this.m_nChallengeTime3 = seconds(info.challengeTime3);
    this.m_nChallengeTime4 = seconds(info.challengeTime4);
  }

  /** Start and end of the current game day, which does not begin at midnight. */
  static today(): [start: number, end: number] {
    const now = CharData.time;
    return dayAround(now, TimeUtil.getMidNightTime(now));
  }

  // Accessors for the legion's data, and the rights of its members

  get legionID(): number {
    return this.m_nID;
  }

  get legionName(): string {
    return this.m_strName;
  }

  get legionLevel(): number {
    return this.m_nLevel;
  }

  get legionExp(): number {
    return this.m_nExp;
  }

  get legionFlagName(): string {
    return this.m_strFlagName;
  }

  get myOwnGongxian(): number {
    return this.m_nOwnGongXun;
  }

  get ownJob(): number {
    return this.m_nOwnJob;
  }

  set ownJob(job: number) {
    this.m_nOwnJob = job;
  }

  /** Time from which a recruitment message can be sent to the world chat channel again. */
  get legionRecruitTime(): number {
    return this.m_nRecruitNextTime;
  }

  get isLedByLord(): boolean {
    return LegionData.AllLegionSimpleInfo[this.m_nID]?.isLedByLord ?? false;
  }

  get LeaderName(): string {
    return LegionData.AllLegionSimpleInfo[this.m_nID]?.leaderName ?? '';
  }

  get levelRow(): TableRows['FACTION_LV'] | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_LV, this.m_nLevel);
  }

  /** Table row of the next level; undefined at the highest level. */
  get nextLevel(): TableRows['FACTION_LV'] | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_LV, this.m_nLevel + 1);
  }

  /** Whether the player's post includes this right. */
  factionJudge(right: Right): boolean {
    const post = TemplateReader.getTemplateById(TemplateReader.FACTION_JOB, this.m_nOwnJob);
    return post?.[right] === 1 && !isReservedForLeader(this.isLedByLord, right);
  }

  /** Whether the player can now take the place of a leader who has been away for days. */
  isImpeach(): boolean {
    const members = this.m_aryMember.map(({ isLord, m_nJob, m_nState, m_nLastLoginTime }) => ({
      isLord,
      job: m_nJob,
      online: m_nState === 1,
      seen: m_nLastLoginTime,
    }));
    return mayImpeach({ job: this.m_nOwnJob, joined: this.m_nJoinFactionTime }, members, CharData.time);
  }

  /**
   * Seconds until the player may take or contest a seat (a place of a legion post) of this kind, from 0 for the
   * leader's seat to 4; 0 or less when he may now. Between two contests for seats of the same kind there is a pause.
   */
  contestWait(seatKind: number): number {
    const lastContest = this[numberedName('m_nChallengeTime', seatKind || 1)];
    return Math.ceil(lastContest + numberSetting(Setting.CONTEST_PAUSE) - CharData.time);
  }

  getMaxBarracksValue(): number {
    return this.levelRow?.max ?? 0;
  }

  /** How often the legion may still be called to a city today. */
  getSurplusJihuoValue(): number {
    return Math.max(0, this.getMaxJihuoValue() - this.m_nJihuoValue);
  }

  getMaxJihuoValue(): number {
    return this.levelRow?.fire ?? 0;
  }

  getLegionTaskCityWar(): LegionTaskCityWar {
    return this.m_sLegionTaskCityWar;
  }

  getLegionTaskRace(): LegionTaskRaceData | null {
    return this.m_sLegionTaskRace;
  }

  getSkillData(skill: number): LegionSkillData | undefined {
    return this.m_aryLegionSkill.find(({ m_nID }) => m_nID === skill);
  }

  static isHaveLegion(): boolean {
    return LegionData.inst.m_nID !== 0;
  }

  static getLengionJobInfoByUid(uid: number): LegionJobInfosData | null {
    const member = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === uid);
    return member ? { uid, jobType: member.m_nJobType, jobTitle: member.m_nJob, jobSite: member.m_nJobSite } : null;
  }

  /** The member who holds a seat. The leader's post has a seat too. */
  static holderOf(job: number, kind: number, site: number): LegionMemberData | undefined {
    return LegionData.inst.m_aryMember.find(
      ({ m_nJob, m_nJobType, m_nJobSite }) =>
        m_nJobSite > 0 && m_nJob === job && m_nJobType === kind && m_nJobSite === site,
    );
  }

  /** Whether the member's post has changed since `before`. */
  static checkLengionJobInfoChange(uid: number, before: LegionJobInfosData | null): boolean {
    const now = LegionData.getLengionJobInfoByUid(uid);
    return now?.jobTitle !== before?.jobTitle || now?.jobType !== before?.jobType || now?.jobSite !== before?.jobSite;
  }

  // Public data of all legions

  static getLegionSimpleInfo(uid: number): LegionBaseInfo | undefined {
    if (uid === SysGameConfig.NPC_LEGION_UID) return (LegionData.npc ??= new LegionBaseInfo().initNpc());
    return LegionData.AllLegionSimpleInfo[uid];
  }

  /** Uid of the legion that holds the throne; 0 when none does. */
  static getKingUID(): number {
    return Object.values(LegionData.AllLegionSimpleInfo).find(({ isKing }) => isKing)?.nUID ?? 0;
  }

  static isKing(): boolean {
    return LegionData.isHaveLegion() && LegionData.inst.m_nID === LegionData.getKingUID();
  }

  /** In a season, the uid of the legion that holds the throne of the player's own server; -1 when none does. */
  static getServerKingUID(): number {
    const { CrossServerLogic } = ManageBasis;
    if (!CrossServerLogic.isCrossService()) return LegionData.getKingUID();
    const ownServer = CrossServerLogic.getOwnServiceID();
    const king = Object.values(LegionData.AllLegionSimpleInfo).find(
      ({ isKing, serverId }) => isKing && serverId === ownServer,
    );
    return king?.nUID ?? -1;
  }

  /** A player's name with the tag of his legion. */
  static getLegName(name: string, uid = LegionData.inst.m_nID): string {
    return ComFunConfig.getFormatName(LegionData.getLegionSimpleInfo(uid)?.strIconName, name);
  }

  /** The player's name as players of other servers see it. */
  static get crossCharName(): string {
    const { CrossServerLogic } = ManageBasis;
    const name = LegionData.getLegName(CharData.charName);
    return CrossServerLogic.isCrossService() ? `[S${CrossServerLogic.getOwnServiceID()}]${name}` : name;
  }

  // Joining and leaving a legion

  /**
   * Text for the time that a player must wait after leaving a legion before he can join another one. `hasLeft`: he has
   * left already, so that `m_nFactionLeaveNum` includes this exit.
   */
  static getExitLegionCDText(hasLeft = false): string {
    const earlierExits = Math.max(0, LegionData.m_nFactionLeaveNum - Number(hasLeft));
    const pauseSeconds = exitPause(TemplateReader.getGameConfig(Setting.LEGION_EXIT_PAUSES), earlierExits);
    return hoursAndMinutes(pauseSeconds);
  }

  /** Whether the player has no legion and has reached the level for one. */
  static checkLegionCanApply(): boolean {
    return !LegionData.isHaveLegion() && FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION);
  }

  /**
   * Whether to suggest joining a legion now. A player sees the suggestion once, or twice if he has ever paid, and not
   * during the tutorial or a battle.
   */
  static isNeedPopJoinLegion(): boolean {
    const hasPaid = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_VIPEXP) > 0;
    const mostSuggestions = hasPaid ? 2 : 1;
    const suggestionCount = Number(GameLocalStorage.getItem('JoinLegionPopNum'));
    return LegionData.checkLegionCanApply() && mayInterrupt() && suggestionCount < mostSuggestions;
  }

  // Colours and signs of the legions' flags

  /** Colour of a flag's background. */
  static getFlagColor(id: number | string): string {
    LegionData.AryFlagInfomMap ??= new Map(
      [Setting.LEGION_FLAGS, Setting.FIELD_FLAGS].flatMap((setting) =>
        // "background:colour,…"
        splitList(TemplateReader.getGameConfig(setting)).map((entry) => entry.split(':') as [string, string]),
      ),
    );
    return LegionData.AryFlagInfomMap.get(String(id)) ?? '';
  }

  /** Ids of the backgrounds that a legion can choose for its flag. */
  static getFlagID(): string[] {
    return splitList(TemplateReader.getGameConfig(Setting.LEGION_FLAGS)).map((entry) => entry.split(':')[0]);
  }

  /** The ordinary signs, followed by those reserved for the king's legion. */
  static getFlagIconID(): string[] {
    return [...splitList(TemplateReader.getGameConfig(Setting.LEGION_SIGNS), ':'), ...KING_SIGNS];
  }

  static getFlagIconColor(): readonly string[] {
    return SIGN_COLOURS;
  }

  static isKingFlagIconID(id: string): boolean {
    return KING_SIGNS.includes(id);
  }

  // Donations and mails that are still possible today

  static getSurplusDonateCount(): number {
    return Math.max(0, (LegionData.inst.levelRow?.jcount ?? 0) - LegionData.inst.m_nSkillDonateCount);
  }

  static getSurplusMailCount(): number {
    return Math.max(0, (LegionData.inst.levelRow?.mailnum ?? 0) - LegionData.inst.m_nMailCount);
  }

  // Skills of the legion

  static isOpenSkill(skill: number): boolean {
    return !!LegionData.inst.getSkillData(skill);
  }

  static isAllowLock(skill: number): boolean {
    return LegionData.isOpenSkill(skill);
  }

  // Limits, times and state of the legion's crusades

  static getTFMaxCreateValue(): number {
    return numberSetting(Setting.CRUSADES_A_DAY);
  }

  /** Number of crusades that the legion can still plan today. */
  static getTFSurplusCreateValue(): number {
    const [start, end] = LegionData.today();
    const plannedToday = (LegionData.inst.m_aryTF ?? []).filter(
      ({ createTime }) => createTime >= start && createTime < end,
    );
    return Math.max(0, LegionData.getTFMaxCreateValue() - plannedToday.length);
  }

  /** Latest time until which a crusade can hold its city. */
  static getTFMaxEndTime(start: number): number {
    return start + numberSetting(Setting.CRUSADE_SECONDS);
  }

  static getTFBattleEndTime(start: number): number {
    return start + numberSetting(Setting.CRUSADE_BATTLE_SECONDS);
  }

  /** Seconds until members can be called to a crusade again; 0 when they can be called now. */
  static getTFCallCD(lastCall: number): number {
    return Math.max(0, lastCall + numberSetting(Setting.CRUSADE_CALL_PAUSE) - CharData.time);
  }

  /**
   * A current crusade of the legion, or with `upcoming` one that has not started yet; null if there is none. `city` 0
   * means any city.
   */
  static getNextTF(city = 0, upcoming = false): CrusadeInfo | null {
    const now = CharData.time;
    const isCurrent = (start: number) => start <= now && now <= LegionData.getTFMaxEndTime(start);
    const crusades = LegionData.inst.m_aryTF?.filter(({ cityId }) => !city || cityId === city) ?? [];
    return crusades.find(({ startTime }) => (upcoming ? startTime > now : isCurrent(startTime))) ?? null;
  }

  /** Whether the battle of a crusade is in progress. `city` 0 means any city. */
  static isTFCityWar(city = 0): boolean {
    const now = CharData.time;
    return (LegionData.inst.m_aryTF ?? []).some(
      ({ cityId, startTime, battleEndTime }) => (!city || cityId === city) && isUnderWay(startTime, battleEndTime, now),
    );
  }

  /** 1 while the battle for the city is in progress and can be given up. */
  static getTfState({ cityId }: { cityId: number }): number {
    return Number(LegionData.isTFCityWar(cityId));
  }

  /** State of the player's reward for a city that the legion has conquered in a crusade. */
  static getTfAwardState(city: Pick<LegionCity, 'm_rest'> | null): CrusadeReward {
    const { inst } = LegionData;
    const hasConqueredCity = inst.m_nID && city?.m_rest?.nKillFactionUid === inst.m_nID;
    if (!hasConqueredCity) return CrusadeReward.NONE;
    const isClaimed = city.m_rest.mapRewardUids.has(CharData.playerUid);
    return isClaimed ? CrusadeReward.CLAIMED : CrusadeReward.CLAIMABLE;
  }

  // Cities and territory of the legion

  static isMainCityID(city: number): boolean {
    return city > 0 && LegionData.inst.m_nMainCityID === city;
  }

  /** The farthest city that any member has reached. */
  static getShowMaxCityID(): number {
    return Math.max(0, ...LegionData.inst.m_aryMember.map(({ m_nMaxCityID }) => m_nMaxCityID));
  }

  /** Territory level for this many dominion points, which the legion has from its cities; 0 for none. */
  static getNowTZlevel(dominion = ManageBasis.classes.CityData.getDominateNum()): number {
    const rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_COLLECTION);
    return rows.filter(({ exp }) => dominion >= exp).at(-1)?.id ?? 0;
  }

  static getFCData(level: number): TableRows['FACTION_COLLECTION'] | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FACTION_COLLECTION, level);
  }

  /** Always true: a player who sends troops to attack a city is asked whether to call the legion there. */
  static isAutoFire(): boolean {
    return true;
  }

  // Missions for the next legion level

  /** Whether conquering or holding this city counts for an open mission. */
  static checkLegionUpByCityId(city: number): boolean {
    const openMissions = (LegionData.inst.m_aryLegionMissionGetLv ?? []).filter(({ state }) => state !== MISSION_DONE);
    return openMissions.some(({ id }) => {
      const mission = TemplateReader.getTemplateById(TemplateReader.FACTION_TASK, id);
      return !!mission && countsForMission(city, mission);
    });
  }

  /** Whether the player can raise the legion's level, and what is missing. */
  static isLegionUpExpMullDot(): LegionUpgrade {
    const { inst } = LegionData;
    const missions = inst.m_aryLegionMissionGetLv;
    const hasEnoughExperience = !!inst.nextLevel && inst.m_nExp >= inst.nextLevel.exp;
    if (!inst.factionJudge('upgrade') || !hasEnoughExperience || !missions) return LegionUpgrade.NOT_YET;
    return missions.every(({ state }) => state === MISSION_DONE) ? LegionUpgrade.READY : LegionUpgrade.MISSIONS_OPEN;
  }

  static isLegionUpRedDot(): boolean {
    return LegionData.inst.m_nExp > 0 && LegionData.isLegionUpExpMullDot() === LegionUpgrade.READY;
  }

  // Conditions for the red dots of the legion's windows

  /** Whether the player can donate to a skill of the legion. `skill` 0 means any skill. */
  static isSkillShowRedDot(skill = 0): boolean {
    const { inst } = LegionData;
    const skills = skill ? [inst.getSkillData(skill)] : inst.m_aryLegionSkill;
    return LegionData.isHaveLegion() && LegionData.getSurplusDonateCount() > 0 && skills.some(takesDonations);
  }

  static isHelpShowRedDot(): boolean {
    return LegionData.inst.m_sLegionInteriorData.m_aryHelp.length > 0;
  }

  static isGiftShowRedDot(): boolean {
    return LegionData.inst.m_sLegionHasActGift.length > 0;
  }

  static isApplyListShowRedDot(): boolean {
    return LegionData.inst.factionJudge('allowjoin') && LegionData.inst.m_aryLegionApplyList.length > 0;
  }

  /** Whether the player can claim his daily wage. */
  static isMemberShowRedDot(): boolean {
    return (
      LegionData.isHaveLegion() &&
      ManageBasis.classes.CityData.getFameID() > 0 &&
      CharData.time >= LegionData.inst.m_nNextJobSalaryTime
    );
  }

  /** Whether the player can collect the levy of the legion's cities again. In a season each city has its own levy. */
  static isHarvestShowRedDot(): boolean {
    return (
      LegionData.isHaveLegion() &&
      ManageBasis.classes.CityData.getLegionCityNum() > 0 &&
      CharData.time >= LegionData.HarvestTime + numberSetting(Setting.LOW_HOUR)
    );
  }

  /** Whether the player can claim the specialties of the legion's cities. */
  static canTakeSpecialties(): boolean {
    return (
      LegionData.isHaveLegion() &&
      ManageBasis.classes.CityData.getLegionCityNum() > 0 &&
      CharData.time >= LegionData.inst.m_nNextSpecialtyRewardTime
    );
  }

  /** Whether the player can pay for 1 or 10 spins of the wheel of fortune. `draws` 0 means the same as 1. */
  static isZhuanpanShowRedDot(draws = 0): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_TURNTABLE)) return false;
    // "type:item:count"
    const [, item, count] = TemplateReader.getGameConfig(draws === 10 ? Setting.TEN_DRAWS : Setting.ONE_DRAW)
      .split(':')
      .map(Number);
    const hasBoxesToWin = Object.values(LegionData.inst.m_mapLegionBoxLeftNum ?? {}).some((boxes) => boxes > 0);
    return hasBoxesToWin && CharData.getResValue(item) >= count;
  }

  /**
   * Whether a race between the legions is running that the player has not looked at since his login, or whose rewards
   * he can claim.
   */
  static isTaskRaceShowRedDot(): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.LEGION_RACE)) return false;
    const { m_sLegionTaskRace: race, m_isTaskRaceShowRedDot: isUnseen } = LegionData.inst;
    const now = CharData.time;
    const isRunning = !!race && now >= race.m_nStarTime && now < race.m_nEndTime;
    if (!LegionData.isHaveLegion() || !isRunning) return false;
    const goals = TemplateReader.getFactionRaceReward(race.m_nRaceID);
    return isUnseen || goals.some(({ score }, i) => race.m_nScore >= score && race.m_aryGiftState[i] === 0);
  }

  static isMissionShowRedDot(kind = MissionTopic.ANY): boolean {
    const includes = (topic: MissionTopic) => kind === MissionTopic.ANY || kind === topic;
    return (
      (includes(MissionTopic.DAILY) && LegionData.isMissionDailyShowRedDot()) ||
      (includes(MissionTopic.PERSONAL) && LegionData.isShowRedDot_MissionPerson()) ||
      (includes(MissionTopic.PRESTIGE) && LegionData.isPrestigeShowRedDot())
    );
  }

  /** Whether the player can claim a reward for the legion's prestige. */
  private static isPrestigeShowRedDot(): boolean {
    const { prestige, strState } = LegionData.inst.m_pLegionMission_Prestige;
    const claimedRewards = splitList(strState).map(Number);
    return prestigeRewards(PrestigeReward.LEGION).some(
      ({ id, point }) => prestige >= point && !claimedRewards.includes(id),
    );
  }

  /** Whether there are missions with chosen cities that the player has not seen yet. */
  static isMissionDailyShowRedDot(kind = MissionKind.BOTH): boolean {
    return seenMissionsOf(kind).some(([missionKind, seenKey]) => {
      const missionUids = LegionData.inst.m_pLegionMission_Daily.settled(missionKind);
      return missionUids !== '' && missionUids !== GameLocalStorage.getItem(seenKey);
    });
  }

  /** Remembers that the player has seen the missions of this kind. */
  static hideMissionDailyShowRedDot(kind = MissionKind.BOTH): void {
    const hadRedDot = LegionData.isMissionDailyShowRedDot(kind);
    for (const [missionKind, seenKey] of seenMissionsOf(kind))
      GameLocalStorage.setItem(seenKey, LegionData.inst.m_pLegionMission_Daily.settled(missionKind));
    if (hadRedDot) GameEventManager.event(GameEventType.LEGION_MISSION_DAILY_UPDATE);
  }

  /**
   * Whether the player's own missions need his attention: he has missions left today and has not looked at them yet, or
   * he can claim a weekly box, or heroes have returned.
   */
  static isShowRedDot_MissionPerson(kind = MissionTopic.ANY): boolean {
    // The tab for prestige has no red dot for these missions.
    if (kind === MissionTopic.PRESTIGE || !LegionData.isHaveLegion()) return false;
    const { completeValue: begunToday, aryItem: missions } = LegionData.inst.m_pLegionMission_Person;
    const missionsPerDay = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
    if (begunToday < missionsPerDay && !hasSeenMissionsToday()) return true;
    const haveHeroesReturned = missions.some(
      ({ aryHeroID, finishTime }) => aryHeroID.length > 0 && finishTime <= CharData.time,
    );
    return hasWeeklyBoxToClaim() || haveHeroesReturned;
  }
}

/** For each kind of missions, the storage key of those that the player has seen, as uids (see `settled`). */
const SEEN_MISSIONS = [
  [MissionKind.PUBLIC, SysGameConfig.GAME_STORAGE_LEGION_TASK_PUBLIC_ID],
  [MissionKind.PRIVATE, SysGameConfig.GAME_STORAGE_LEGION_TASK_PRIVATE_ID],
] as const;

const seenMissionsOf = (kind: MissionKind) =>
  SEEN_MISSIONS.filter(([missionKind]) => kind === MissionKind.BOTH || kind === missionKind);

/** A duration as text. Full hours have no minutes, and less than an hour is only given in minutes, rounded up. */
function hoursAndMinutes(seconds: number): string {
  const minutes = Math.ceil(seconds / 60);
  const minutesText = (count: number) => count + TemplateReader.getLanguageById(MINUTES_TEXT);
  if (seconds < 3600) return minutesText(minutes);
  // `HOURS_TEXT` ends with the space that separates hours and minutes.
  const hoursText = Math.floor(minutes / 60) + TemplateReader.getLanguageById(HOURS_TEXT);
  return minutes % 60 ? hoursText + minutesText(minutes % 60) : hoursText.trimEnd();
}

/** Whether members can donate to a skill: officers have not locked it, and the legion can raise it further. */
function takesDonations(skill: LegionSkillData | undefined): boolean {
  if (!skill?.m_temSkill) return false;
  const isLocked = skill.m_nState === 0;
  const isLevelReached = skill.m_temSkill.factionlv <= LegionData.inst.m_nLevel;
  const hasNextLevel = !!TemplateReader.getLegionLevelById(skill.m_nID, skill.m_nLevel + 1);
  return !isLocked && isLevelReached && hasNextLevel;
}

/** Whether the player has looked at his own missions since the day began. */
function hasSeenMissionsToday(): boolean {
  const lastLookTime = Number(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_VIEW_MISSION_PERSON_TIME));
  return lastLookTime > 0 && TimeUtil.isSameDay(lastLookTime, CharData.time);
}

/** Whether the player has enough prestige for a weekly box that he has not claimed yet. */
function hasWeeklyBoxToClaim(): boolean {
  const { aryState, prestige } = LegionData.inst.m_pLegionMission_Person;
  const isClaimed = (box: number) => aryState[box] === 1;
  return prestigeRewards(PrestigeReward.WEEKLY_BOX).some(({ point }, box) => prestige >= point && !isClaimed(box));
}

type LevelMissionRow = Pick<TableRows['FACTION_TASK'], 'missiontype' | 'param'>;

/** Whether a city counts for a mission for the next legion level. */
function countsForMission(city: number, mission: LevelMissionRow): boolean {
  const { city: missionCity, cityTypes = [] } = goalOf(mission);
  if (missionCity !== undefined) return city === missionCity;
  const ownType = TemplateReader.getTemplateById(TemplateReader.CITY, city)?.cityType;
  // A negative type means all cities.
  return cityTypes.some((type) => type < 0 || type === ownType);
}

/** The city that a mission is about, or the types of cities. Empty for missions about something else. */
function goalOf({ missiontype: mission, param }: LevelMissionRow): { city?: number; cityTypes?: number[] } {
  const [first, second = ''] = param.split(',');
  // "city"
  if (CITY_MISSIONS.includes(mission)) return { city: Number(first) };
  // "count,city"
  if (COUNTED_CITY_MISSIONS.includes(mission)) return { city: Number(second) };
  // "count,cityType:cityType…"
  if (mission === LevelMission.HOLD_CITIES) return { cityTypes: second.split(':').map(Number) };
  // "count,cityType"
  return mission === LevelMission.WIN_CITY_WARS ? { cityTypes: [Number(second)] } : {};
}

function prestigeRewards(type: PrestigeReward): TableRows['FACTION_PRESTIGE_REWARD'][] {
  return TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD).filter((row) => row.type === type);
}
