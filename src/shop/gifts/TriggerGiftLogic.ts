import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { Messages } from '../../generated/proto/messages';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { TriggerGiftItem } from './TriggerGiftItem';

const { API } = Proto;
const SCENES_WITHOUT_OFFERS: readonly number[] = [SceneType.LOGIN, SceneType.BATTLE, SceneType.HEGEMONY];

/**
 * Packs that the server offers to the player for a limited time, for example when he lacks a resource. They come in
 * groups (`m_aryItem`), and each group has an end. The window with the packs opens by itself when there is a group that
 * the player has not seen on this device (`isPopPanel`).
 */
export class TriggerGiftLogic {
  private static _inst: TriggerGiftLogic | null = null;

  static get inst(): TriggerGiftLogic {
    return (TriggerGiftLogic._inst ??= new TriggerGiftLogic());
  }

  /** The groups on offer. `aryItem` of a group contains its packs. */
  m_aryItem: TriggerGiftItem[] = [];
  /** Uids of groups that the player has seen on this device. */
  m_aryPopUID: string[] = [];

  clearData(): void {
    this.m_aryItem = [];
    this.m_aryPopUID = [];
  }

  // Requests and replies

  static sendGetInfo(): void {
    Requests.send(API.ProtoActivity_ActivityGetAllPayGiftReq);
  }

  static recvGetInfo(reply: Reply<'ProtoActivity_ActivityGetAllPayGiftReq'>): void {
    TriggerGiftLogic.inst.m_aryItem = [];
    for (const group of reply.infos) TriggerGiftLogic.inst.storeGroup(group);
    // Raise the event even for an empty list, because the last group may have ended while the connection was lost.
    GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllPayGiftReq, reply);
  }

  /** The server offers a new group, or has changed one. */
  static recvAddInfo({ info }: Reply<'ProtoActivity_ActivityAddPayGiftReq'>): void {
    if (info) TriggerGiftLogic.inst.addData(info);
  }

  /** Called when a pack has been paid. `param` contains the rewards that the player has chosen. */
  static recvDeleteInfo({ id, param }: Reply<'ProtoActivity_ActivityDeletePayGiftReq'>): void {
    const pack = TriggerGiftLogic.inst.m_aryItem.flatMap(({ aryItem }) => aryItem).find(({ uid }) => uid === id);
    if (!pack) return;
    showRewards([param, pack.row.rewards.split('|')[0]].filter(Boolean).join(','));
    TriggerGiftLogic.inst.deleteData(id, param);
  }

  /** Tells the server that the player lacks an item, so that the server can offer packs with this item. */
  static sendLackRes(itemId: number): void {
    Requests.send(API.ProtoActivity_ActivityLackOfResourceReq, { itemId });
  }

  // Nothing to do: the server adds and removes packs without a request, and its reply to `sendLackRes` is empty.

  receiveLogin(): void {}
  static sendAddInfo(): void {}
  static sendDeleteInfo(): void {}
  static recvLackRes(): void {}

  // Groups of packs on offer

  /** Adds a group, or replaces it, and updates the window and the main interface. */
  addData(info: Messages['ProtoActivity.PayGiftGroup']): void {
    this.storeGroup(info);
    GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
  }

  private storeGroup(info: Messages['ProtoActivity.PayGiftGroup']): void {
    if (SysGameConfig.NOSHOWPAYFLAG) return;
    const group = TriggerGiftItem.of(info);
    if (!group.aryItem.length) return;
    this.m_aryItem = [...this.m_aryItem.filter(({ uid }) => uid !== group.uid), group].sort(
      TriggerGiftLogic.sortFunction,
    );
  }

  /** Marks a pack as bought with the chosen rewards. Removes the group when all of its packs are bought. */
  deleteData(packUid: number, chosen: string): void {
    for (const { aryItem } of this.m_aryItem) aryItem.find(({ uid }) => uid === packUid)?.buy(chosen);
    this.m_aryItem = this.m_aryItem.filter(({ aryItem }) => !aryItem.every(({ isBought }) => isBought));
    GameEventManager.event(GameEventType.TRIGGER_GIFT_UPDATE);
  }

  static sortFunction(a: TriggerGiftItem, b: TriggerGiftItem): number {
    return a.id - b.id || a.uid - b.uid;
  }

  /**
   * Removes groups that have ended. Raises no event: the callers redraw. The first call also loads which groups the player
   * has seen.
   */
  updateList(): void {
    if (!this.m_aryPopUID.length)
      this.m_aryPopUID = splitList(GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_TRIGGER_GIFT));
    this.m_aryItem = this.m_aryItem.filter((group) => group.getRemainingTime() > 0);
  }

  /** Called when the window shows a group. Marks all groups as seen, because the window has a tab for each. */
  openTriggerGift(): void {
    this.updateList();
    const unseen = this.m_aryItem.map(({ uid }) => String(uid)).filter((uid) => !this.m_aryPopUID.includes(uid));
    if (!unseen.length) return;
    this.m_aryPopUID.push(...unseen);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_TRIGGER_GIFT, this.m_aryPopUID.join(','));
  }

  /**
   * Opens the window if there is a group of packs that the player has not seen. A group with a single pack counts only
   * if the server has marked it with `isFirst`. Returns whether the window was opened.
   */
  isPopPanel(): boolean {
    const isTutorialRunning = SysGameConfig.GUIDE_ONGOING || SysGameConfig.GUIDE_OPEN_INNOTIME;
    if (isTutorialRunning || SCENES_WITHOUT_OFFERS.includes(ManageBasis.SceneManage.CurrSceneID)) return false;
    this.updateList();
    const tab = this.m_aryItem.findIndex(({ uid, aryItem, isFirst }) => {
      const isSeen = this.m_aryPopUID.includes(String(uid));
      return !isSeen && (aryItem.length > 1 || isFirst);
    });
    if (tab < 0) return false;
    this.openTriggerGift();
    openPanel(PanelManageIdx.TRIGGER_GIFT, { tab });
    return true;
  }

  /** Seconds until the first group ends. */
  getLeftTimesShortest(): number {
    return Math.min(...this.m_aryItem.map((group) => group.getRemainingTime()));
  }
}
