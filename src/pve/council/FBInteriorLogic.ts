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
import { VipData } from '../../shop/vip/VipData';
import { CommonBuyCount } from '../../ui/widgets/CommonBuyCount';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import type { Period } from '../challengeTasks/challengeRules';
import { defaultSettings, interiorModes, ModePart } from './interiorModes';
import { countFields, FBInteriorID } from './interiorRules';
import { ModeState } from '../ModeState';

const { API } = Proto;
export const ANY_FUNCTION = -1;
const { SSMJ: ENDLESS_TRIAL } = FBInteriorID;
export type InteriorRow = RowOf<typeof TemplateReader.FB_INTERIOR>;

/** Where the settings of a mode have the number of attempts to buy. In the endless trial, it follows an unused number. */
const purchasesPosition = (id: number): number => countFields(id).at(-1)!;

/**
 * The war council, which sweeps several game modes at once: the player gets their rewards without a battle. For each
 * mode, the player has settings: which stage is swept, and how many further attempts he buys for the next sweep. They
 * are one text, such as "101_2" for stage 101 and two attempts to buy, or "2" for a mode without stages.
 *
 * This class stores the settings, and answers whether and how often each mode can be swept. `interiorModes.ts` knows how
 * the modes differ, and `interiorSweeps.ts` requests the sweeps.
 */
export class FBInteriorLogic {
  /** The settings by mode, and the end of the player's privilege for the war council in server seconds. */
  static data = { settings: {} as Record<number, string>, expire: 0 };
  /** Ids of the modes whose settings the player has changed. The server saves only these; the others have defaults. */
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
    FBInteriorLogic.raiseUpdate();
  }

  /** Redraws the windows and the red dots of the war council. */
  static raiseUpdate(): void {
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Saves the settings on the server. Called when the window closes. */
  static sendPlayerSaveInteriorReq(): void {
    const { settings } = FBInteriorLogic.data;
    Requests.send(API.ProtoPlayer_PlayerSaveInteriorReq, {
      interior: { settings: Object.fromEntries([...FBInteriorLogic.mapSaveID].map((id) => [id, settings[id]])) },
    });
  }

  /** Whether the player has the privilege to sweep modes here. */
  static get hasPrivilege(): boolean {
    return FBInteriorLogic.data.expire >= CharData.time;
  }

  // The player's settings

  /** The settings of a mode, one after the other. */
  static settingsOf(id: number): string[] {
    return (FBInteriorLogic.data.settings[id] ?? '').split('_');
  }

  static setSetting(id: number, position: number, value: string | number): void {
    const settings = FBInteriorLogic.settingsOf(id);
    settings[position] = String(value);
    FBInteriorLogic.data.settings[id] = settings.join('_');
    FBInteriorLogic.mapSaveID.add(id);
  }

  /** Sets the defaults of all modes whose settings the player has not changed. */
  static initDefaultInfo(): void {
    for (const { id } of FBInteriorLogic.rows) {
      const wasChangedByPlayer = FBInteriorLogic.mapSaveID.has(id);
      if (!wasChangedByPlayer) FBInteriorLogic.data.settings[id] = defaultSettings(id);
    }
  }

  /** Id of the stage that is swept in a mode. */
  static sweptStage(id: number): number {
    const mode = interiorModes.get(id);
    return mode?.isStageFixed ? mode.stage!() : Number(FBInteriorLogic.settingsOf(id)[0]) || 0;
  }

  /** Sets how many attempts are bought for the next sweep of a mode. `getSettingsValue` returns this number. */
  static setPurchases(id: number, purchases: number): void {
    FBInteriorLogic.setSetting(id, purchasesPosition(id), purchases);
  }

  // Whether a mode can be swept. `part` selects normal or elite stages of the endless trial; other modes have no parts.

  static get rows(): InteriorRow[] {
    return TemplateReader.getTemplateArray(TemplateReader.FB_INTERIOR);
  }

  /** Whether the player has unlocked a mode. */
  static isOpen({ funId }: InteriorRow): boolean {
    return !!FunctionManage.inst.IsOpen(funId);
  }

  /** Whether the player has come far enough in a mode to sweep it, today or on another day. */
  static isMopupFun(id: number, part = ModePart.ALL): boolean {
    return !!interiorModes.get(id)?.hasProgress(part);
  }

  /** Whether a mode can be swept now. */
  static isMopup(id: number, part = ModePart.ALL): boolean {
    return !!interiorModes.get(id)?.canSweep(part);
  }

  /** Whether the next request can contain sweeps of a mode. */
  static canRequestSweeps(row: InteriorRow): boolean {
    return FBInteriorLogic.isOpen(row) && FBInteriorLogic.isMopup(row.id) && FBInteriorLogic.getMopupValue(row.id) > 0;
  }

  // How often a mode can be swept: with the attempts that are left today, and those that are bought for the next sweep

  /** Attempts that are left today; with `withPurchases`, also those that can still be bought. */
  static getSurplusValue(id: number, part = ModePart.ALL, withPurchases = false): number {
    return interiorModes.get(id)?.attemptsLeft(part, withPurchases) ?? 0;
  }

  /** Whether attempts for a mode are sold at all. */
  static isBuyFun(id: number): boolean {
    return !!interiorModes.get(id)?.purchase;
  }

  /** How many attempts the player can still buy today. */
  static getSurplusBuyValue(id: number): number {
    const { purchase } = interiorModes.get(id) ?? {};
    return purchase ? Math.max(0, VipData.getMaxBuyValue(purchase) - VipData.getBuyCount(purchase)) : 0;
  }

  /**
   * How many attempts the player wants to buy for the next sweep (`setPurchases`), limited by what is still sold today.
   * In the endless trial, only attempts for elite stages are sold.
   */
  static getSettingsValue(id: number, part = ModePart.ALL): number {
    if (id === ENDLESS_TRIAL && part === ModePart.NORMAL_STAGES) return 0;
    const wantedPurchases = Number(FBInteriorLogic.settingsOf(id)[purchasesPosition(id)]) || 0;
    return Math.min(wantedPurchases, FBInteriorLogic.getSurplusBuyValue(id));
  }

  /** Number of sweeps in the next request: the attempts that are left, and those that are bought for it. */
  static getMopupValue(id: number, part = ModePart.ALL): number {
    const purchases = FBInteriorLogic.getSettingsValue(id, part);
    // In some modes, a purchase does not add exactly one sweep.
    const sweepsOfMode = interiorModes.get(id)?.sweeps?.(FBInteriorLogic.sweptStage(id), purchases);
    return sweepsOfMode ?? FBInteriorLogic.getSurplusValue(id, part) + purchases;
  }

  /** Gold for a number of further attempts. */
  static getBuyCost(id: number, purchases: number): number {
    const { purchase } = interiorModes.get(id) ?? {};
    return purchase && purchases > 0 ? CommonBuyCount.getBuyCost(purchase, purchases) : 0;
  }

  /** Gold for the attempts that the player buys for the next sweep; 0 if the mode cannot be swept. */
  static getCostValue(row: InteriorRow): number {
    if (!FBInteriorLogic.isOpen(row) || !FBInteriorLogic.isMopup(row.id)) return 0;
    return FBInteriorLogic.getBuyCost(row.id, FBInteriorLogic.getSettingsValue(row.id));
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
      FBInteriorLogic.hasPrivilege &&
      FBInteriorLogic.rows.some((row) => row.open !== 0 && FBInteriorLogic.canRequestSweeps(row))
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
