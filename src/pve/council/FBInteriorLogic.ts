import { DELAY_SEND_MSG } from '../../core/DELAY_SEND_MSG';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { Requests } from '../../core/Requests';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { CommonBuyCount } from '../../ui/widgets/CommonBuyCount';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import type { Period } from '../challengeTasks/challengeRules';
import { interiorModes, ModePart } from './interiorModes';
import { countFields, FBInteriorID } from './interiorRules';
import { ModeState } from '../ModeState';

const { API } = Proto;
export const ANY_FUNCTION = -1;
/** Position of a "1" or "0" in the settings of the hero trials: whether a sweep turns over all reward cards. */
export const ALL_CARDS_FIELD = 2;
/** Position of a "1" or "0" in the same settings: whether this choice is used without asking the player again. */
export const DO_NOT_ASK_FIELD = 3;

export type InteriorRow = RowOf<typeof TemplateReader.FB_INTERIOR>;

/**
 * The war council: the player's settings for each game mode, and how often each can be swept (gives its rewards without
 * a battle). The settings of a mode are one text, whose parts `fields` reads and `setField` writes. `interiorModes.ts`
 * knows how the modes differ, and `interiorSweeps.ts` requests the sweeps.
 */
export class FBInteriorLogic {
  /** The settings by mode, and the end of the player's privilege for the war council in server seconds. */
  static data = { settings: {} as Record<number, string>, expire: 0 };
  /** Modes whose settings the player has changed; only these are saved on the server. */
  static readonly mapSaveID = new Set<number>();

  private static readonly state = new ModeState({
    functionId: FunctionManageIdx.INTERIOR,
    delay: DELAY_SEND_MSG.INSTANCE_INTERIOR,
    request: () => Requests.send(API.ProtoPlayer_PlayerGetInteriorInfoReq),
  });

  static receiveLogin(): void {
    FBInteriorLogic.state.receiveLogin();
  }

  static clearData(): void {
    FBInteriorLogic.state.clearData();
    FBInteriorLogic.mapSaveID.clear();
    FBInteriorLogic.data = { settings: {}, expire: 0 };
  }

  static sendPlayerGetInteriorInfoReq(): void {
    FBInteriorLogic.state.request();
  }

  /** Takes over the settings that the player has saved, and how long his privilege for the war council lasts. */
  static recvPlayerGetInteriorInfoReq({ interior }: Reply<'ProtoPlayer_PlayerGetInteriorInfoReq'>): void {
    if (!interior) return;
    FBInteriorLogic.data = { settings: { ...interior.settings }, expire: num(interior.expire) };
    for (const id of Object.keys(interior.settings)) FBInteriorLogic.mapSaveID.add(Number(id));
    FBInteriorLogic.initDefaultInfo();
    FBInteriorLogic.changed();
  }

  static changed(): void {
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendPlayerSaveInteriorReq(): void {
    const { settings } = FBInteriorLogic.data;
    Requests.send(API.ProtoPlayer_PlayerSaveInteriorReq, {
      interior: { settings: Object.fromEntries([...FBInteriorLogic.mapSaveID].map((id) => [id, settings[id]])) },
    });
  }

  /** Whether the player has the privilege to sweep modes here. */
  static get isActive(): boolean {
    return FBInteriorLogic.data.expire >= CharData.time;
  }

  // Settings of a mode: "stage_count…", where `count` is the number of attempts to buy

  static get rows(): InteriorRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.FB_INTERIOR);
  }

  /** The settings of a mode, by the position that `countFields` and the constants above describe. */
  static fields(id: number): string[] {
    return (FBInteriorLogic.data.settings[id] ?? '').split('_');
  }

  static setField(id: number, index: number, value: string | number): void {
    const fields = FBInteriorLogic.fields(id);
    fields[index] = String(value);
    FBInteriorLogic.data.settings[id] = fields.join('_');
    FBInteriorLogic.mapSaveID.add(id);
  }

  /** Sets the defaults of all modes whose settings the player has not changed. */
  static initDefaultInfo(): void {
    for (const { id } of FBInteriorLogic.rows) {
      const wasChangedByPlayer = FBInteriorLogic.mapSaveID.has(id);
      if (!wasChangedByPlayer) FBInteriorLogic.data.settings[id] = defaultSettings(id);
    }
  }

  /**
   * Number of attempts to buy for the next sweep, limited by what is still sold today. In the endless trial, only
   * attempts for elite battles are sold.
   */
  static getSettingsValue(id: number, part = ModePart.ALL): number {
    const positions = countFields(id);
    const hasElitePart = positions.length > 1;
    if (part === ModePart.NORMAL_STAGES && hasElitePart) return 0;
    const planned = Number(FBInteriorLogic.fields(id)[positions.at(-1)!]) || 0;
    return Math.min(planned, FBInteriorLogic.getSurplusBuyValue(id));
  }

  /** Sets the number of attempts to buy for the next sweep. */
  static setCount(id: number, purchases: number): void {
    FBInteriorLogic.setField(id, countFields(id).at(-1)!, purchases);
  }

  /** Id of the stage that is swept in a mode. */
  static stageOf(id: number): number {
    const mode = interiorModes.get(id);
    return mode?.isStageFixed ? mode.stage!() : Number(FBInteriorLogic.fields(id)[0]) || 0;
  }

  /** Whether all reward cards are turned over after a sweep of the hero trials without asking the player. */
  static get turnsAllCards(): boolean {
    return FBInteriorLogic.isCardChoiceFixed && FBInteriorLogic.fields(FBInteriorID.SCDB)[ALL_CARDS_FIELD] === '1';
  }

  /** Whether the player does not want to be asked about the reward cards of the hero trials. */
  static get isCardChoiceFixed(): boolean {
    return FBInteriorLogic.fields(FBInteriorID.SCDB)[DO_NOT_ASK_FIELD] === '1';
  }

  // Which game modes can be swept (give rewards without a battle), and how often

  static isOpen({ funId }: InteriorRow): boolean {
    return !!FunctionManage.inst.IsOpen(funId);
  }

  /** Remaining attempts of a mode today; with `withPurchases`, also those that can still be bought. */
  static getSurplusValue(id: number, part = ModePart.ALL, withPurchases = false): number {
    return interiorModes.get(id)?.attemptsLeft(part, withPurchases) ?? 0;
  }

  /** Whether a mode can be swept now. */
  static isMopup(id: number, part = ModePart.ALL): boolean {
    return !!interiorModes.get(id)?.canSweep(part);
  }

  /** Whether the player has come far enough in a mode to sweep it, today or on another day. */
  static isMopupFun(id: number, part = ModePart.ALL): boolean {
    return !!interiorModes.get(id)?.hasProgress(part);
  }

  /** Whether attempts for a mode are sold. */
  static isBuyFun(id: number): boolean {
    return !!interiorModes.get(id)?.purchase;
  }

  /** How many attempts the player can still buy today. */
  static getSurplusBuyValue(id: number): number {
    const { purchase } = interiorModes.get(id) ?? {};
    return purchase ? Math.max(0, VipData.getMaxBuyValue(purchase) - VipData.getBuyCount(purchase)) : 0;
  }

  /** Number of sweeps in the next request: remaining attempts and those to buy. */
  static getMopupValue(id: number, part = ModePart.ALL): number {
    const purchases = FBInteriorLogic.getSettingsValue(id, part);
    const sweepsOfMode = interiorModes.get(id)?.sweeps?.(FBInteriorLogic.stageOf(id), purchases);
    return sweepsOfMode ?? FBInteriorLogic.getSurplusValue(id, part) + purchases;
  }

  /** Gold for a number of attempts. */
  static getBuyCost(id: number, purchases: number): number {
    const { purchase } = interiorModes.get(id) ?? {};
    return purchase && purchases > 0 ? CommonBuyCount.getBuyCost(purchase, purchases) : 0;
  }

  /** Gold for the attempts that are bought for the next sweep. */
  static getCostValue(row: InteriorRow): number {
    if (!FBInteriorLogic.isOpen(row) || !FBInteriorLogic.isMopup(row.id)) return 0;
    return FBInteriorLogic.getBuyCost(row.id, FBInteriorLogic.getSettingsValue(row.id));
  }

  /** Whether the next request can contain sweeps of a mode. */
  static canOrder(row: InteriorRow): boolean {
    return FBInteriorLogic.isOpen(row) && FBInteriorLogic.isMopup(row.id) && FBInteriorLogic.getMopupValue(row.id) > 0;
  }

  // Red dots

  static isShowRedDot(): boolean {
    return (
      !!FunctionManage.inst.IsOpen(FunctionManageIdx.INTERIOR) &&
      (FBInteriorLogic.isShowRedDot_Mopup() || FBInteriorLogic.isShowRedDot_Challenge())
    );
  }

  static isShowRedDot_Mopup(): boolean {
    return (
      FBInteriorLogic.isActive && FBInteriorLogic.rows.some((row) => row.open !== 0 && FBInteriorLogic.canOrder(row))
    );
  }

  /** Whether tasks of a mode can be claimed; without `functionId`, tasks of any unlocked mode. */
  static isShowRedDot_Challenge(functionId = ANY_FUNCTION, period?: Period): boolean {
    const { inst } = ChallengeTaskData;
    if (functionId !== ANY_FUNCTION) return inst.isShowRedP(functionId, period);
    const functionsWithTasks = TemplateReader.getTemplateArray(TemplateReader.MISSION_CHALLENGE).map(
      ({ funid }) => funid,
    );
    return [...new Set(functionsWithTasks)].some(
      (id) => !!FunctionManage.inst.IsOpen(id) && inst.isShowRedP(id, period),
    );
  }
}

/**
 * The settings of a mode until the player changes them: the last stage that can be swept (if the mode has stages), no
 * attempts to buy, and further settings of the hero trials. Their text is "101_0_0_0", for most other modes "0".
 */
function defaultSettings(id: number): string {
  const { stage: lastStage, furtherSettings } = interiorModes.get(id) ?? {};
  const settings: (number | string)[] = countFields(id).map(() => 0);
  if (lastStage) settings.unshift(lastStage());
  if (furtherSettings) settings.push(furtherSettings);
  return settings.join('_');
}
