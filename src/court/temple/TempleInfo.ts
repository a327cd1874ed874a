import { explain } from '../../core/explain';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { LordPage } from '../../player/LordData';
import type { TempleInfoData } from '../../player/TempleInfoData';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { Temple } from './Temple';
import { TempleArtifact } from './TempleArtifact';
import { TempleDrumPart } from './TempleDrumPart';
import { TempleGodBeastPart } from './TempleGodBeastPart';

const { API } = Proto;
const PAGES: (new () => LordPage)[] = [TempleArtifact, TempleGodBeastPart, TempleDrumPart];
const GOD_BEASTS = 1;
const HELP: TextId[] = [9900140, 9900113, 9900114];

/** Shows one page of the temple. A page is created when it is first shown. */
export class TempleInfo extends QF_Dialog<'Temple/TempleInfo'> {
  private readonly pages: (LordPage | undefined)[] = [];
  private page = 0;
  /** Runs once, after the first page was shown. The tutorial continues with it. */
  private callbackHandle: Callback | null = null;

  constructor() {
    super('Temple/TempleInfo');
  }

  /** Opens the page `record.idx`. The window stays closed if the player has not unlocked that part of the temple. */
  override onDisplay(record: TempleInfoData): boolean {
    super.onDisplay(record);
    this.callbackHandle = record.callbackHandle;
    // The callback runs once: not again when the window is opened with the same record.
    record.callbackHandle = null;
    const idx = record.idx;
    // An index without a page keeps the page that was shown last.
    if (idx < PAGES.length && !this.ShowInfo(idx)) return false;
    this.followChanges();
    return true;
  }

  /** Draws the shown page again after each change. Only an evolution step of the god beasts is animated. */
  private followChanges(): void {
    const redrawAnimated = () => this.TempleInfoUpdate();
    const immediate = true;
    const redrawAtOnce = () => this.TempleInfoUpdate(immediate);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerMountUpRankReq, this, redrawAnimated);
    for (const code of [
      API.ProtoPlayer_PlayerForgeTreasureReq,
      API.ProtoPlayer_PlayerUpgradeZhanguReq,
      API.ProtoPlayer_PlayerMountUpSkillReq,
    ])
      GameEventManager.onMsg(code, this, redrawAtOnce);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerChangeMountReq, this, this.ChangeMountUpdate);
  }

  override onHide(): void {
    super.onHide();
    for (const page of this.pages) page?.onHide();
  }

  override resize(): void {
    super.resize();
    for (const page of this.pages ?? []) if (page) this.place(page);
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP[this.page], this.m_btnHelp);
  }

  /** Shows a page and hides the others. Returns false, with a message, if the player has not unlocked it yet. */
  ShowInfo(idx: number): boolean {
    const functionId = Temple.TEMPLE_FUNCTION_MANAGE[idx];
    if (!FunctionManage.inst.IsOpenAndPrompt(functionId)) {
      // Selects the tab of the shown page again.
      this.view.setPage('Show', this.page);
      return false;
    }
    this.page = idx;
    this.view.setPage('Show', idx);
    if (this.m_strTitle) this.m_strTitle.text = TemplateReader.getTemplateById('FunctionLv', functionId)?.name ?? '';
    const page = (this.pages[idx] ??= this.createTempleInfoUi(idx));
    this.hideOtherPages(page);
    page.visible = true;
    if (page.onDisplay(null)) this.runCallback();
    return true;
  }

  /** Runs the callback of the window's opener, only once. */
  private runCallback(): void {
    const callback = this.callbackHandle;
    this.callbackHandle = null;
    callback?.run();
  }

  private hideOtherPages(shownPage: LordPage): void {
    for (const page of this.pages) {
      if (!page || page === shownPage) continue;
      page.visible = false;
      page.onHide();
    }
  }

  private createTempleInfoUi(idx: number): LordPage {
    const page = new PAGES[idx]();
    this.view.addChild(page);
    this.place(page);
    return page;
  }

  private place(page: LordPage): void {
    const { x, y, width, height } = this.view.getChild('img_pos');
    page.setXY(x, y);
    page.view.setSize(width, height);
  }

  /** Draws the shown page again. Changes are animated unless `immediate` is true. */
  private TempleInfoUpdate(immediate = false): void {
    this.pages[this.page]?.setData?.(immediate);
  }

  private ChangeMountUpdate(reply: Reply<'ProtoPlayer_PlayerChangeMountReq'>): void {
    this.pages[GOD_BEASTS]?.setData?.(true);
    this.pages[GOD_BEASTS]?.MoveHorseID?.(reply.mountId);
  }
}
