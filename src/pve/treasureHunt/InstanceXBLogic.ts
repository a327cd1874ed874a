import { askWhenDue } from '../../core/askWhenDue';
import { BattleType } from '../../core/BattleType';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { type Cell, cellAt, healthOf, mapRowId, readUnits, teamHealth } from './huntRules';
import { buyAttempts } from '../instanceFight';
import { InstanceXBData } from './InstanceXBData';
import { InstanceXBFBData, isRowPassed } from './InstanceXBFBData';
import { ModeState } from '../ModeState';

const { API } = Proto;
const { INSTANCE_XB } = FunctionManageIdx;
const RED_DOT_POWER_SETTING = 915022;
const NO_TEAM_TEXT = 912093;
const FIRST_RUINS = 1;
const FIRST_ROW = 1;

/** The server's reply to a move into the next row. */
export type Step = Reply<'ProtoCampaign_CampaignExplorationStepRowReq'>;
type MapData = Messages['ProtoCampaign.CampaignExplorationFb'];

/** Enemies in a cell of the next row. */
export interface EnemyTeam {
  /** Ids of the heroes. */
  heros: number[];
  /** Average health of the team, in hundredths of a per cent. */
  hpPercent: number;
}

interface HuntTeam {
  /** Uids of the team's heroes by place; -1 for an empty place. */
  heros: number[];
  /** Health of each hero and his soldiers together, by the hero's uid, in hundredths of a per cent. */
  hpArr: Record<number, number>;
}

/**
 * The treasure hunt: three teams cross ruins row by row. Explored ruins can be swept (give rewards without a run),
 * which costs points of power.
 *
 * A step: `sendStepRow` moves the player into a cell of the next row, where a battle may follow (`fight`).
 * `recvStepRow` keeps the result in `m_nextData` until the window has shown it. Then the window takes over the new map
 * (`updateFBMsg`).
 */
export class InstanceXBLogic {
  private static _inst: InstanceXBLogic | null = null;

  static get inst(): InstanceXBLogic {
    return (InstanceXBLogic._inst ??= new InstanceXBLogic());
  }

  m_data: InstanceXBData | null = null;
  m_fbData: InstanceXBFBData | null = null;
  MapHero: Record<number, HuntTeam> = {};
  /** Copy of `MapHero` for windows that edit the teams, so that unsaved changes do not affect `MapHero`. */
  tem_MapHero: Record<number, HuntTeam> = {};
  /** The server's reply to a step, until its animation has been shown. */
  m_nextData: Step | null = null;
  m_finishData: MapData | null = null;
  m_resultAwards: string[] = [];
  /** Order of the row components on the screen, kept while the window is closed. */
  m_aryComRow: number[] | null = null;
  /** Enemies in the next row, by column. */
  m_MapNpcHp = new Map<number, EnemyTeam>();
  /** "name|hero id" by group of enemies. */
  m_MapNpcDesc = new Map<number, string>();

  private static readonly state = new ModeState({
    functionId: INSTANCE_XB,
    delay: DELAY_SEND_MSG.INSTANCE_XB,
    request: () => Requests.send(API.ProtoCampaign_CampaignExplorationInfoReq),
  });

  static receiveLogin(): void {
    InstanceXBLogic.state.receiveLogin();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, InstanceXBLogic, InstanceXBLogic.tick);
  }

  static clearData(): void {
    InstanceXBLogic.state.clearData();
    GameEventManager.offAllCaller(InstanceXBLogic);
    InstanceXBLogic._inst = null;
  }

  static sendInitMsg(): void {
    InstanceXBLogic.state.requestPending();
    if (FunctionManage.inst.IsOpen(INSTANCE_XB)) InstanceXBLogic.sendGetTeamInfo();
  }

  sendGetInfo(): void {
    InstanceXBLogic.state.request();
  }

  static recvGetInfo(reply: Reply<'ProtoCampaign_CampaignExplorationInfoReq'>): void {
    InstanceXBLogic.inst.m_data = new InstanceXBData().init(reply);
    GameEventManager.event(GameEventType.INSTANCE_XB_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  // Points of power

  /** Seconds until the next point of power; null while power is full. */
  static get untilPower(): number | null {
    const { m_data } = InstanceXBLogic.inst;
    if (!m_data || m_data.curPower >= numberSetting(Setting.MOST_HUNT_POWER)) return null;
    const nextPointAt = m_data.resetPowerTime + numberSetting(Setting.SECONDS_PER_HUNT_POWER);
    return Math.max(0, Math.ceil(nextPointAt - CharData.time));
  }

  /** Requests the points of power when the next one is due. */
  private static tick(): void {
    if (InstanceXBLogic.untilPower === 0)
      askWhenDue(API.ProtoCampaign_CampaignExplorationInfoReq, () => InstanceXBLogic.inst.sendGetInfo());
  }

  /** How often ruins can be swept (give rewards without a run) after `purchases` purchases of power. */
  static sweepsOf(ruins: number, purchases: number): number {
    const { m_data } = InstanceXBLogic.inst;
    const powerPerSweep = TemplateReader.getTemplateById(TemplateReader.FB_DRUM, ruins)?.swapsteps;
    if (!m_data || !powerPerSweep) return 0;
    const purchaseRow = TemplateReader.getTemplateById(TemplateReader.PURCHASE, GameDataConfig.PURCHASE_ID_XB);
    const powerPerPurchase = purchaseRow?.time ?? 0;
    return Math.floor((m_data.curPower + purchases * powerPerPurchase) / powerPerSweep);
  }

  onClickAdd(): void {
    buyAttempts(GameDataConfig.PURCHASE_ID_XB);
  }

  static sendBuyPower(): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationBuyPowerReq, {}, { once: true });
  }

  /** The server has sent the new number of points before this reply. */
  static recvBuyPower(): void {
    GameEventManager.event(GameEventType.INSTANCE_XB_BOX_UPDATE);
  }

  static sendSweepAway(fid: number): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationSweepReq, { fid }, { once: true });
  }

  /** Shows the rewards of a sweep. */
  static recvSweepAway({ awards }: Reply<'ProtoCampaign_CampaignExplorationSweepReq'>): void {
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, { data: awards, textID: Text.SWEEP_NUMBER });
    GameEventManager.event(GameEventType.INSTANCE_XB_UPDATE);
  }

  /** Whether the player has much unused power, an improvement for his musical score, or a completed task. */
  static isShowRedDot(): boolean {
    const { m_data } = InstanceXBLogic.inst;
    if (!m_data) return false;
    const hasMuchPower = m_data.curPower >= numberSetting(RED_DOT_POWER_SETTING);
    return hasMuchPower || CharData.DrumSpectrumRed() || ChallengeTaskData.inst.isShowRedP(INSTANCE_XB);
  }

  // Map

  static sendGetFBInfo(): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationFbReq);
  }

  /** Receives the map of the current run. Before a player's very first run, also opens the help. */
  static recvGetFBInfo({ fbData: map, npcInfo, npcDesc }: Reply<'ProtoCampaign_CampaignExplorationFbReq'>): void {
    const { inst } = InstanceXBLogic;
    const { m_data } = inst;
    if (!m_data || !map) return;
    inst.updateFBMsg(map);
    inst.initMapNpcData(npcInfo);
    for (const [group, nameAndHero] of Object.entries(npcDesc)) inst.m_MapNpcDesc.set(Number(group), nameAndHero);
    GameEventManager.event(GameEventType.INSTANCE_XB_FB_UPDATE);
    if (isBeforeFirstRun(m_data, map)) GameEventManager.event(GameEventType.INSTANCE_XB_FB_SHOWTIPS);
  }

  /** Takes over a map from the server. It includes the last step, which therefore has been shown. */
  updateFBMsg(map: MapData): void {
    this.m_fbData = new InstanceXBFBData().init(map);
    if (this.m_data) this.m_data.nowVal = map.val;
    this.m_nextData = null;
  }

  /** Reads the enemies in the next row. `npcInfo` describes their heroes by column, in the form of `unitsText`. */
  initMapNpcData(npcInfo: Record<number, string>): void {
    this.m_MapNpcHp = new Map(
      Object.entries(npcInfo).map(([column, unitsText]) => {
        const units = readUnits(unitsText);
        return [Number(column), { heros: units.map(({ id }) => id), hpPercent: teamHealth(units) }];
      }),
    );
  }

  static sendGetNpcHpInfo(): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationNpcInfoReq);
  }

  static recvGetNpcHpInfo({ npcInfo }: Reply<'ProtoCampaign_CampaignExplorationNpcInfoReq'>): void {
    InstanceXBLogic.inst.initMapNpcData(npcInfo);
    GameEventManager.event(GameEventType.INSTANCE_XB_FB_UPDATE);
  }

  /** Moves the player into a cell of the next row. */
  static sendStepRow(column: number): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationStepRowReq, { index: column }, { once: true });
  }

  /**
   * Receives the result of a step into the next row: as a reply or, after a victory, as a push. The shown map changes
   * only after the animation.
   */
  static recvStepRow(step: Step): void {
    const { inst } = InstanceXBLogic;
    if (!inst.m_data) return;
    const hasRunEnded = step.finish > 0;
    if (hasRunEnded) {
      inst.m_data.isInFb = 0;
      if (inst.m_fbData) inst.m_fbData.curFloor = 0;
      // The result is shown when the animation of this last step has ended.
      inst.m_finishData = step.fbData ?? null;
      inst.m_resultAwards = step.awards;
    }
    inst.m_nextData = step;
    GameEventManager.event(GameEventType.INSTANCE_XB_SHOW_NEXT_ROW);
  }

  /** The ruins that the player is exploring. */
  get ruins(): RowOf<typeof TemplateReader.FB_DRUM> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.FB_DRUM, this.m_data?.curPass ?? 0);
  }

  /** A cell of these ruins; null if there is none. */
  cellOf(floor: number, column: number): Cell | null {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_DRUM_MAP, mapRowId(this.ruins?.id ?? 0, floor));
    return cellAt(row, column);
  }

  /** Whether a run has begun. The teams cannot be changed until it ends. */
  checkIsInFb(): boolean {
    return (this.m_fbData?.curFloor ?? 0) > 0 || (this.m_data?.isInFb ?? 0) > 0;
  }

  /** After a battle of the treasure hunt, requests the player's progress. */
  static recvArenaBattle(): void {
    InstanceXBLogic.inst.sendGetInfo();
  }

  // Teams

  /** Saves the heroes of all three teams. */
  static sendCreTeam(teamArrStr: string): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationCreTeamReq, { teamArrStr }, { once: true });
  }

  static recvCreTeam(): void {
    InstanceXBLogic.sendGetTeamInfo();
  }

  static sendGetTeamInfo(): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationGetTeamReq);
  }

  /** Receives the player's three teams with the health of their heroes. */
  static recvGetTeamInfo({ teamArr }: Reply<'ProtoCampaign_CampaignExplorationGetTeamReq'>): void {
    const { inst } = InstanceXBLogic;
    teamArr.forEach((unitsText, team) => {
      const units = readUnits(unitsText);
      inst.MapHero[team] = {
        heros: units.map(({ id }) => id),
        hpArr: Object.fromEntries(units.map((unit) => [unit.id, healthOf(unit)])),
      };
    });
    inst.copyTeams();
    GameEventManager.event(GameEventType.INSTANCE_XB_TEAM_CHANGE);
  }

  /** Discards unsaved changes of the teams. */
  copyTeams(): void {
    this.tem_MapHero = structuredClone(this.MapHero);
  }

  /** Revives the fallen heroes of a team; teams count from 1. */
  static sendReborn(groupId: number): void {
    Requests.send(API.ProtoCampaign_CampaignExplorationRebornReq, { groupId }, { once: true });
  }

  /** Number of heroes in all teams together. */
  getTeamNum(): number {
    return Object.values(this.tem_MapHero).flatMap(({ heros }) => heros.filter((uid) => uid > 0)).length;
  }

  /** Whether any team has a hero. If not, a message tells the player. */
  checkTeamNum(): boolean {
    if (this.getTeamNum()) return true;
    prompt(NO_TEAM_TEXT);
    return false;
  }

  /** Number of the team to which a hero belongs, from 0. */
  getGroupIdx(uid: number): number | undefined {
    const team = Object.keys(this.tem_MapHero).find((index) => this.tem_MapHero[Number(index)].heros.includes(uid));
    return team === undefined ? undefined : Number(team);
  }

  /** Id of the highest ruins that the player has unlocked. The shop unlocks goods by this id. */
  get highestRuins(): number {
    const next = this.m_data?.curPass ?? 0;
    const ruins = TemplateReader.getTemplateById(TemplateReader.FB_DRUM, next);
    const isNextUnlocked = !!ruins && ruins.lv <= CharData.lv;
    return isNextUnlocked ? next : Math.max(0, next - 1);
  }

  /** Starts the battle against the enemies in a cell. `team` counts from 1. */
  static fight(column: number, mapRow: number, team: number): void {
    ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_XUNBAO, column, `${mapRow},${team}`);
  }
}

/** Whether the player has not explored anything yet: neither the first ruins before, nor a row of them now. */
function isBeforeFirstRun({ curPass: ruins, isInFb: isRunning }: InstanceXBData, map: MapData): boolean {
  const hasExploredBefore = ruins > FIRST_RUINS || map.val > 0;
  const hasMoved = map.floor !== FIRST_ROW || map.exinfos.some(isRowPassed);
  return !isRunning && !hasExploredBefore && !hasMoved;
}
