import { explain } from '../core/explain';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto, type Reply } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { LordData, type LordPage } from './LordData';
import { PlayerLogic } from './PlayerLogic';
import type { TempleInfoData } from './TempleInfoData';
import { SpecialTab, tabAt } from './lordTabs';

const { API } = Proto;
// Replies and events after which the window changes.
const UPGRADES = [
  API.ProtoPlayer_PlayerForgeTreasureReq,
  API.ProtoPlayer_PlayerMountUpRankReq,
  API.ProtoPlayer_PlayerUpgradeZhanguReq,
  API.ProtoPlayer_PlayerMountUpStarReq,
];
const ARTIFACT_UPGRADES = [
  API.ProtoWeapon_WeaponQuenchingReq,
  API.ProtoWeapon_WeaponUpgradeStarReq,
  API.ProtoWeapon_WeaponUseItemUpLvReq,
];
const EVENTS_FOR_RED_DOTS = [
  GameEventType.PLAYER_HEAD_FRAME_UPDATE,
  GameEventType.PLAYER_HEAD_UPDATE,
  GameEventType.BAG_UPDATE,
  GameEventType.LORD_UPDATE_EQUIP,
  GameEventType.TEMPLE_DRUMSPECTRUM,
  GameEventType.PLAYER_ATTR_UPDATE_SPECIFY,
  GameEventType.MILITARY_UPDATE,
  GameEventType.TACTICAL_REDUPDATE,
  GameEventType.BAG_EQUIP_RED_UPDATE,
];

/**
 * Window with a page each for equipment, war drum, artifacts, god beasts, reputation, military rank and tactics. (The
 * player's items are in another window, `BagUI`.) The features register their pages in `LordData`.
 *
 * `ShowInfo` shows the page of a tab, and creates it the first time. Replies to upgrades redraw the open page
 * (`TempleInfoUpdate`). All other changes only update the red dots on the tabs.
 */
export class Bag extends QF_Dialog<'Bag/Lord'> {
  /** Table rows of the tabs: names, and the game features that unlock them. */
  private readonly rows = TemplateReader.getTemplateArray('Lord');
  /** The pages that the player has opened, by the position of their tab. */
  private readonly pages: (LordPage | undefined)[] = [];
  /** The open page. */
  private page: LordPage | null = null;
  /** What the window was opened with. Each page receives it. */
  private record: TempleInfoData | null = null;

  constructor() {
    super('Bag/Lord');
    const { view } = this;
    this.addResCom(view.getChild('com_Res'));
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, this.onRenderType);
    tabs.on('clickitem', this, this.choose);
    view.onClick(this, this.closeBack);
  }

  /** Opens the window on the tab that `record` asks for. When the player comes back to it, the last tab stays open. */
  override onDisplay(record: TempleInfoData | null = null): boolean {
    super.onDisplay(record);
    // The page of the war drum shows the power that the drum gives.
    PlayerLogic.sendZhanguPower();
    this.record = record;
    const tabs = this.view.getChild('lst_tab');
    tabs.numItems = this.rows.length;
    const keepsTab = record?.isBack() && tabs.selectedIndex >= 0;
    if (!keepsTab) tabs.selectedIndex = record?.idx ?? SpecialTab.EQUIPMENT;
    if (!this.ShowInfo(tabs.selectedIndex)) {
      // The requested tab is not unlocked yet: says when it will be, and shows another one instead of an empty window.
      const requestedTab = record?.idx ? this.rows[record.idx] : undefined;
      if (requestedTab) FunctionManage.inst.IsOpenAndPrompt(requestedTab.leve);
      tabs.selectedIndex = this.rows.findIndex((_row, index) => this.isOpen(index));
      if (tabs.selectedIndex >= 0) this.ShowInfo(tabs.selectedIndex);
    }
    // The resources lie above the page, which has just been added.
    this.view.addChild(this.view.getChild('com_Res'));
    this.listen();
    return true;
  }

  /** Follows all changes of the pages while the window is open. */
  private listen(): void {
    const redrawPage = this.TempleInfoUpdate;
    for (const code of UPGRADES) GameEventManager.onMsg(code, this, redrawPage);
    // In place of the reply, the page of the god beasts then receives that it must not play an animation.
    const withoutAnimation = true;
    GameEventManager.onMsg(API.ProtoPlayer_PlayerMountUpSkillReq, this, redrawPage, [withoutAnimation]);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerChangeMountReq, this, this.ChangeMountUpdate);
    for (const code of ARTIFACT_UPGRADES) GameEventManager.onMsg(code, this, this.refreshTempleArtifact);
    GameEventManager.on(GameEventType.TEMPLE_ARTIFACT, this, this.refreshTempleArtifact);
    const updateRedDots = this.baguiUpdate;
    for (const type of EVENTS_FOR_RED_DOTS) GameEventManager.on(type, this, updateRedDots);
    GameEventManager.onMsg(API.ProtoSmithy_UninstallEquipmentReq, this, updateRedDots);
  }

  /** Shows the page of the tapped tab. If this page is already open, it stays unchanged. */
  private choose(): void {
    const index = this.view.getChild('lst_tab').selectedIndex;
    const isShown = this.pages[index] === this.page;
    if (isShown) guideDone();
    else this.ShowInfo(index);
  }

  /** Shows the page of a tab. Returns false if the player has not unlocked its game feature yet. */
  ShowInfo(index = 0): boolean {
    if (this.m_bg) this.m_bg.url = tabAt(index).background();
    if (!this.isOpen(index)) return false;
    this.view.setPage('c_state', index === SpecialTab.EQUIPMENT);
    this.setTitle({ strTitle: this.rows[index].name });
    this.pages[index] ??= this.createTempleInfoUi(index);
    for (const [otherIndex, otherPage] of this.pages.entries()) {
      if (!otherPage || otherIndex === index) continue;
      otherPage.visible = false;
      otherPage.onHide();
    }
    const page = this.pages[index];
    if (!page) return false;
    page.visible = true;
    page.onDisplay(this.record);
    this.page = page;
    // The tutorial may have asked for this tab.
    guideDone();
    return true;
  }

  private isOpen(index: number): boolean {
    const row = this.rows[index];
    return !!row && FunctionManage.inst.IsOpen(row.leve);
  }

  /** Creates the page of a tab from the classes that the features have registered in `LordData`. */
  createTempleInfoUi(index: number): LordPage | undefined {
    const tabId = this.rows[index].id;
    const registered = LordData.lordClass.find(({ name }) => name === tabId);
    if (!registered) {
      report(`the lord's screen has no page for row ${tabId}`);
      return undefined;
    }
    const page = new registered._class();
    this.view.addChild(page);
    this.place(page, index);
    return page;
  }

  /** Puts a page into the space that the window has for pages. Some pages are drawn too large and are scaled down. */
  private place(page: LordPage, index: number): void {
    const room = this.view.getChild('lord_data');
    const { scale } = tabAt(index);
    page.setScale(scale, scale);
    page.setXY(room.x, room.y);
    page.view.setSize(room.width / scale, room.height / scale);
  }

  getRedByIdx(index: number): boolean {
    return tabAt(index).redDot();
  }

  override onClickHelp(): void {
    super.onClickHelp();
    const helpText = tabAt(this.view.getChild('lst_tab').selectedIndex).help;
    if (helpText) explain(helpText, this.m_btnHelp);
  }

  /** Called for each tap on the window. The page with the equipment closes the description of an item. */
  closeBack(): void {
    GameEventManager.event(GameEventType.BAG_OBITEM_CLOSE);
  }

  // Updating pages, tabs and red dots. `MAINUNDER_UPDATE_LORD_UPDATE` updates the button that opens this window.

  /** Updates only the red dots, of this window and of its button. */
  baguiUpdate(): void {
    GameEventManager.event(GameEventType.MAINUNDER_UPDATE_LORD_UPDATE);
    this.drawTabs();
  }

  /** Redraws the open page after an upgrade, and updates the red dots. `reply` is passed on to the page. */
  TempleInfoUpdate(reply: unknown): void {
    if (!this.page) return;
    GameEventManager.event(GameEventType.MAINUNDER_UPDATE_LORD_UPDATE);
    this.page.setData?.(reply);
    this.drawTabs();
  }

  /** Shows which god beast the player has selected. */
  ChangeMountUpdate(reply: Reply<'ProtoPlayer_PlayerChangeMountReq'> | undefined): void {
    this.baguiUpdate();
    const godBeasts = this.pages[SpecialTab.GOD_BEASTS];
    const withoutAnimation = true;
    godBeasts?.setData?.(withoutAnimation);
    if (reply) godBeasts?.MoveHorseID?.(reply.mountId);
  }

  /** Called after an upgrade of an artifact, whose page redraws itself: updates only the tabs of this window. */
  refreshTempleArtifact(): void {
    this.drawTabs();
  }

  /** Draws all tabs with their red dots. */
  private drawTabs(): void {
    this.view.getChild('lst_tab').numItems = this.rows.length;
  }

  /** Draws a tab. A tab that is not unlocked takes no space. */
  private onRenderType(index: number, item: UiOf<'Bag/Lord.lst_tab_item'>): void {
    const isOpen = this.isOpen(index);
    item.visible = isOpen;
    item.height = isOpen ? item.initHeight : 0;
    item.getChild('title').text = this.rows[index].name;
    item.getChild('img_red').visible = isOpen && this.getRedByIdx(index);
  }

  override onHide(): void {
    super.onHide();
    this.page?.onHide();
  }

  override resize(): void {
    super.resize();
    this.pages?.forEach((page, index) => page && this.place(page, index));
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }
}
