import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { Setting } from '../core/settings';
import { splitList, splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { EscortClasee } from './EscortClasee';
import { IsDoubleHours } from './escortDoubleHours';

// Escorts: a player sends a cart with goods over the treasure map, and heroes of his escort it. When the cart arrives,
// he unloads its rewards. Other players can raid the cart on its way. In certain hours, carts bring double rewards.
//
// This class holds the player's next cart, all carts on the road, and how many carts and raids the player has left
// today. `EscortLogic` requests this data and stores the replies here.

type LogLine = Messages['ProtoEscort.EscortEventLog'];

/** Data about escorts (carts with goods). */
export class EscortData {
  private static _inst: EscortData | null = null;

  static get inst(): EscortData {
    return (EscortData._inst ??= new EscortData());
  }

  /** Quality of the next cart, from 1 to 5. */
  escortQuality = 1;
  /** Searches for a better cart today. The first one is free. */
  refreshEscortNum = 0;
  /** Carts that the player can still send today. */
  overEscortNum = 0;
  /** Raids that the player has left today. */
  overKEscortNum = 0;
  /** The player's experience with escorts, for which he gets awards. */
  escortExp = 0;
  /** Milliseconds that a cart is on the road, by quality. */
  escortTime: number[] = [];
  /** Claimed awards for experience, by id. */
  readonly escortRewardMap = new Map<number, boolean>();
  /** The player's own carts: on the road, or arrived and not unloaded yet. The key is the cart's uid. */
  readonly MyEscortRouteMap = new Map<number, EscortClasee>();
  /** Carts of other players, by uid. `AllEscortRouteArr` leaves out those that have arrived. */
  readonly AllEscortRouteMap = new Map<number, EscortClasee>();
  /** What has happened to carts: an entry for each event. */
  AllEscortLog: LogLine[] = [];
  /** Result of the last `checkDoubleHours`, to notice a change. */
  private wereDoubleHours = false;

  /** The setting is "carts a day,raids a day,raids on the same cart". */
  private readonly dailyLimit = (place: number): number =>
    Number(splitPlaces(TemplateReader.getGameConfig(Setting.ESCORT_LIMITS))[place] ?? 0);

  get maxEscortNum(): number {
    return this.dailyLimit(0);
  }
  get maxKEscortNum(): number {
    return this.dailyLimit(1);
  }
  /** How many times the same cart can be raided. */
  get kidnapEscort(): number {
    return this.dailyLimit(2);
  }
  get MyEscortRouteArr(): EscortClasee[] {
    return [...this.MyEscortRouteMap.values()];
  }
  get AllEscortRouteArr(): EscortClasee[] {
    return [...this.AllEscortRouteMap.values()].filter(({ estimateTime }) => estimateTime > CharData.time);
  }

  receiveLogin(): void {
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.checkDoubleHours);
  }

  // Storing data from the server

  /** Stores the player's next cart, his claimed awards, and how many carts and raids he has left today. */
  setEscortBaseInfo({ baseInfo }: Pick<Reply<'ProtoEscort_EscortGetBaseEscortInfoReq'>, 'baseInfo'>): void {
    if (!baseInfo) return;
    this.escortQuality = baseInfo.escortQuality;
    this.refreshEscortNum = baseInfo.refreshEscortNum;
    this.overEscortNum = Math.max(0, this.maxEscortNum - baseInfo.escortNum);
    this.overKEscortNum = Math.max(0, this.maxKEscortNum - baseInfo.kidnapEscortNum);
    this.escortExp = baseInfo.escortExp;
    this.escortRewardMap.clear();
    for (const id of splitList(baseInfo.escortRewardStr)) this.escortRewardMap.set(Number(id), true);
  }

  /** A reply about a better cart has the same form. */
  readonly setQualityInfo = this.setEscortBaseInfo;

  /** Stores how long carts of each quality are on the road (`setEscortBaseInfo` stores the rest). */
  setBaseEscortInfo({ marchTime }: Reply<'ProtoEscort_EscortGetAllEscortMarchTimeReq'>): void {
    this.escortTime = [0, ...marchTime.map(num)];
  }

  setAllMarchRouteInfo({ escortMarchInfos }: Reply<'ProtoEscort_EscortGetAllEscortMarchRouteInfoReq'>): void {
    for (const record of escortMarchInfos) {
      const cart = new EscortClasee(record);
      const isOwn = cart.playerUid === CharData.playerUid;
      (isOwn ? this.MyEscortRouteMap : this.AllEscortRouteMap).set(cart.escortUid, cart);
    }
  }

  setGetEventLog({ eventLog }: Reply<'ProtoEscort_EscortGetEventLogReq'>): void {
    this.AllEscortLog = [...eventLog];
  }

  receiveEscortAward(cart: number): void {
    this.MyEscortRouteMap.delete(cart);
  }

  /** Called every second. Raises an event when the hours with double rewards begin or end. */
  private checkDoubleHours(): void {
    const isDouble = IsDoubleHours();
    if (isDouble === this.wereDoubleHours) return;
    this.wereDoubleHours = isDouble;
    GameEventManager.event(GameEventType.ESCORT_DOUBLE_TIME);
  }

  // Red dots

  private get isOpen(): boolean {
    return FunctionManage.inst.IsOpen(FunctionManageIdx.EVENT_ESCORT);
  }

  isShowRedDot(): boolean {
    return this.isShowEscortRedDot() || this.isShowPlunderRedDot();
  }

  /** Whether the player can send a cart, unload one or claim an award. */
  isShowEscortRedDot(time = CharData.time): boolean {
    return this.isOpen && (this.overEscortNum > 0 || this.hasArrived(time) || this.dueAwards.length > 0);
  }

  /** Whether one of the player's carts waits to be unloaded. */
  hasArrived(time = CharData.time): boolean {
    return this.MyEscortRouteArr.some(({ rewardTime }) => rewardTime <= time);
  }

  /** Ids of the awards that the player can claim. The id of an award is the experience that it needs. */
  get dueAwards(): number[] {
    return TemplateReader.getTemplateArray(TemplateReader.EXPRESS_REWARD)
      .map(({ id }) => id)
      .filter((id) => id <= this.escortExp && !this.escortRewardMap.get(id));
  }

  /** Whether the player has raids left. Other carts do not matter, because the smugglers' cart can always be raided. */
  isShowPlunderRedDot(_time = CharData.time): boolean {
    return this.isOpen && this.overKEscortNum > 0;
  }

  /** Forgets everything when the player logs out. */
  clearData(): void {
    GameEventManager.offAllCaller(this);
    for (const store of [this.escortRewardMap, this.MyEscortRouteMap, this.AllEscortRouteMap]) store.clear();
    this.escortQuality = 1;
    this.refreshEscortNum = 0;
    this.overEscortNum = 0;
    this.overKEscortNum = 0;
    this.escortExp = 0;
    this.escortTime = [];
    this.AllEscortLog = [];
    this.wereDoubleHours = false;
  }
}
