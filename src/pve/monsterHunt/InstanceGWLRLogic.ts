import { askWhenDue } from '../../core/askWhenDue';
import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { VipData } from '../../shop/vip/VipData';
import { followMapLink } from '../../social/followMapLink';
import { HunterPromotion } from './HunterPromotion';
import {
  EXPERIENCE,
  FIRST_LEVEL,
  freeRefreshes,
  isMasterDue,
  exceedsStage,
  refreshCost,
  stageAndLevel,
  SUMMONED,
  MASTER,
} from './hunterRules';
import { ModeState } from '../ModeState';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const { INSTANCE_GWLR } = FunctionManageIdx;
// Columns of the VIP table with the player's allowances
const HELP_ALLOWANCE = 'hunterHelp';
const SUMMON_ALLOWANCE = 'getcallNum';
const MONSTER_CALLED_TEXT = 907023;
const GO_TO_MONSTER_TEXT = 9070001;
/**
 * Values of `refreshType`, the reason why monsters are replaced: the player has requested it, or they have been hunted.
 */
export const BY_PLAYER = 1;
export const OF_HUNTED = 2;

export type Monster = Messages['ProtoPlayerMonsterHunter.MonsterHunter'];
type HunterRecord = Messages['ProtoPlayerMonsterHunter.PlayerMonsterHunterInfo'];

const experienceFor = (level: number) => TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level)?.exp;

/**
 * The monster hunt: three monsters to find on the field map, badges that rise with each victory, and a master (boss) at
 * the end of each stage.
 *
 * `summonMonsterReq` sends a monster to the field map, where the player hunts it. After a victory, the server sends the
 * hunter's new record (`getPlayerHunterResp`), which may bring a promotion. New monsters then replace the hunted ones;
 * the player can also have all monsters replaced (a "refresh", `refreshMonsterHunterReq`).
 */
export class InstanceGWLRLogic {
  private static _inst: InstanceGWLRLogic | null = null;

  static get inst(): InstanceGWLRLogic {
    return (InstanceGWLRLogic._inst ??= new InstanceGWLRLogic());
  }

  /** The current monsters by index: 0 to 2, and `MASTER` for the boss at the end of the current stage. */
  monsterHunter: Record<number, Monster | undefined> = {};
  /**
   * The monsters that are to replace the current ones, while the window shows how the old ones leave.
   * `refreshMonsterHunterUpData` then makes them the current ones.
   */
  RefresMonsterHunter: Monster[] | null = null;
  /** The hunter's level, experience and used attempts. */
  playerHunter: HunterRecord | null = null;

  private readonly state = new ModeState({
    functionId: INSTANCE_GWLR,
    delay: DELAY_SEND_MSG.Instance_GWLR,
    daily: true,
    request() {
      // The monsters are on the field map, which may be closed.
      if (!CharData.RMapStatus) return;
      Requests.send(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq);
      Requests.send(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq);
    },
  });

  receiveLogin(): void {
    this.state.receiveLogin();
    GameEventManager.on(GameEventType.RMAP_MAINTAIN_STATE_OPEN, this, this.monsterHunterReq);
  }

  clearData(): void {
    this.state.clearData();
    GameEventManager.offAllCaller(this);
    this.monsterHunter = {};
    this.playerHunter = null;
    this.RefresMonsterHunter = null;
    HunterPromotion.clear();
  }

  sendInitMsg(): void {
    this.state.requestPending();
  }

  /** Requests the monsters and the hunter's record. `mounterHunterResp` and `getPlayerHunterResp` receive them. */
  monsterHunterReq(): void {
    this.state.request();
  }

  // The hunter's level, and what he can still do today

  get hasData(): boolean {
    return !!this.playerHunter && !!this.monsterHunter[0];
  }

  get level(): number {
    return this.playerHunter?.hunterLv || FIRST_LEVEL;
  }

  get stages(): number {
    return TemplateReader.getTemplateArray(TemplateReader.FBHUNTER).filter(({ id }) => id % 100 === 1).length;
  }

  getStageAndLevel(level = this.level): [stage: number, level: number] {
    return stageAndLevel(level);
  }

  /** Whether the player has to beat the master (boss) to reach the next stage of the hunt. */
  isNeedUpgrade(): boolean {
    return isMasterDue(this.level, this.stages);
  }

  /**
   * Whether `sweeps` sweeps (victories without a battle) would give more experience than the hunter can get in this
   * stage of the hunt.
   */
  hunterDoesExperienceOverflow(sweeps: number): boolean {
    const { playerHunter, level, stages } = this;
    if (!playerHunter) return false;
    const rewards = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level)?.sweepReward;
    // Rewards are "type:id:count".
    const experience = splitList(rewards).find((reward) => reward.split(':')[1] === String(EXPERIENCE));
    const experiencePerSweep = Number(experience?.split(':')[2] ?? 0);
    return exceedsStage(level, playerHunter.hunterExp, sweeps * experiencePerSweep, stages, experienceFor);
  }

  /** How many monsters the player can summon each day. */
  getSummonNumMAX(): number {
    const free = TemplateReader.getTemplateById(TemplateReader.FB_LIST, INSTANCE_GWLR)?.restTimes ?? 0;
    return free + VipData.getVipAnyTimes(SUMMON_ALLOWANCE);
  }

  /** How many monsters the player can still summon today. */
  getSummonNum(): number {
    return Math.max(0, this.getSummonNumMAX() - (this.playerHunter?.summonHunterNum ?? 0));
  }

  /** How often the player can call his legion for help against one master. */
  get helpsAllowed(): number {
    return VipData.getVipAnyTimes(HELP_ALLOWANCE);
  }

  /** Gold for the next refresh (replacement of all monsters); 0 while a refresh is free. */
  getRefreshCost(): number {
    return refreshCost(TemplateReader.getGameConfig(Setting.HUNT_REFRESHES), this.playerHunter?.refreshHunterNum ?? 0);
  }

  /** Number of refreshes that are free each day. */
  getFreeRefreshNumer(): number {
    return freeRefreshes(TemplateReader.getGameConfig(Setting.HUNT_REFRESHES));
  }

  /** The mode has a red dot while the player can summon a monster or hunt a summoned one. */
  isShowRedPoint(): boolean {
    return this.getSummonNum() > 0 || Object.values(this.monsterHunter).some((monster) => monster?.status === SUMMONED);
  }

  // Requests and replies. Most are static, because they are registered as handlers of messages.

  /** Receives all monsters, after `monsterHunterReq`. */
  static mounterHunterResp({
    monsterHunter: monsters,
  }: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq'>): void {
    InstanceGWLRLogic.inst.setMonsters(monsters);
  }

  /**
   * Receives the hunter's record, after `monsterHunterReq` and after each victory. A new level is shown when the player
   * has seen the fight.
   */
  static getPlayerHunterResp({
    playerHunter,
  }: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq'>): void {
    const { inst } = InstanceGWLRLogic;
    if (!playerHunter) return;
    const levelBefore = inst.playerHunter?.hunterLv ?? 0;
    const level = playerHunter.hunterLv || FIRST_LEVEL;
    inst.playerHunter = { ...copyOf(playerHunter), hunterLv: level };
    const hasNewLevel = levelBefore > 0 && levelBefore !== level;
    const msLeftOfFight = num(playerHunter.battleTime) * 1000;
    if (hasNewLevel) HunterPromotion.announce(levelBefore, level, msLeftOfFight);
    inst.redraw();
  }

  // Summoning and hunting a monster

  static summonMonsterReq(index: number): void {
    Requests.send(API.ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq, { index }, { once: true });
  }

  /** A monster was summoned to the field map: offers to go there. For the master, opens his own window. */
  static summonMonsterResp({
    monsterHunter: monster,
  }: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq'>): void {
    if (!monster) return;
    InstanceGWLRLogic.inst.updateMonster(monster);
    if (monster.index === MASTER) openPanel(PanelManageIdx.INSTANCE_GWLR_EXAM);
    else {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.GWLR_JUMP,
        content: TemplateReader.getLanguageById(GO_TO_MONSTER_TEXT),
        okHandler: Callback.of(null, () => InstanceGWLRLogic.goTo(monster)),
      });
      prompt(MONSTER_CALLED_TEXT);
    }
    GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
  }

  /** Opens the field map at the monster's position. */
  static goTo({ destinationCoordinateInfo: cell }: Monster): void {
    const { INSTANCE_GWLR: window, INSTANCE_GWLR_EXAM, INSTANCE_LIST } = PanelManageIdx;
    for (const panel of [INSTANCE_GWLR_EXAM, window, INSTANCE_LIST]) ManageBasis.PanelManage.hidePanel(panel);
    followMapLink(`0:${cell?.X},${cell?.Y}`);
  }

  /** The server sends a summoned monster's new state after each fight, and when the monster has left the field map. */
  static recvTreasureReturnMonster({
    monsterHunter: monster,
  }: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq'>): void {
    if (monster) InstanceGWLRLogic.inst.updateMonster(monster);
  }

  // Replacing the monsters (refresh)

  /** Requests new monsters: when the player replaces them, or automatically for those that were hunted. */
  static refreshMonsterHunterReq(refreshType = BY_PLAYER): void {
    const code = API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq;
    const send = () => Requests.send(code, { refreshType }, { once: true, freeAtFirst: true });
    if (refreshType === BY_PLAYER) send();
    else askWhenDue(code, send);
  }

  /** New monsters have arrived. An open window first shows how they replace the old ones. */
  static refreshMonsterHunterResp({
    monsterHunter: newMonsters,
  }: Reply<'ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq'>): void {
    const { inst } = InstanceGWLRLogic;
    // The window may still be showing an earlier replacement, which ends now.
    inst.refreshMonsterHunterUpData();
    inst.RefresMonsterHunter = newMonsters;
    const isWindowOpen = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_GWLR);
    // After its animation, the window calls `refreshMonsterHunterUpData` itself.
    if (isWindowOpen) GameEventManager.event(GameEventType.REFRESH_MONSTER_BTNREFRESH);
    else inst.refreshMonsterHunterUpData();
  }

  /** Makes the waiting new monsters the current ones, if there are any. */
  refreshMonsterHunterUpData(): void {
    if (this.RefresMonsterHunter) this.setMonsters(this.RefresMonsterHunter);
  }

  // Storing monsters

  /** Sets all current monsters. None are waiting to replace them any more. */
  private setMonsters(monsters: readonly Monster[]): void {
    this.RefresMonsterHunter = null;
    this.monsterHunter = Object.fromEntries(monsters.map((monster) => [monster.index, monster]));
    this.redraw();
  }

  /** Stores the new state of one monster, also if it is among those that wait to become the current ones. */
  private updateMonster(monster: Monster): void {
    this.monsterHunter[monster.index] = monster;
    const waiting = this.RefresMonsterHunter ?? [];
    const waitingIndex = waiting.findIndex(({ index }) => index === monster.index);
    if (waitingIndex >= 0) waiting[waitingIndex] = monster;
    this.redraw();
  }

  /** Redraws the window of the hunt, the monsters on the field map, and the red dots. */
  redraw(): void {
    GameEventManager.event(GameEventType.REFRESH_MONSTER);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }
}
