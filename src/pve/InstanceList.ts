import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { InstanceDFDJLogic } from './peakDuel/InstanceDFDJLogic';
import { instanceEntries, InstanceListLogic } from './InstanceListLogic';
import { type ListRow, listedRows } from './instanceRows';
import { turnPage } from './turnPage';

const NOT_AVAILABLE_TEXT = 105669;
/** Value of the column `desc` for a mode without a note. */
const WITHOUT_NOTE = '0';
const ROWS_PER_PAGE = 4;
const NO_ROW = -1;
const CHANGES = [
  GameEventType.RED_DOT_UPDATE,
  GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE,
  GameEventType.INSTANCE_LIST_UPDATE,
  GameEventType.INSTANCE_JDZY_UPDATE,
  GameEventType.INSTANCE_YXYZ_UPDATE,
  GameEventType.INSTANCE_BZLL_UPDATE,
  GameEventType.INSTANCE_DFDJ_REDPOINT,
  GameEventType.INSTANCE_WJSL_UPDATE,
  GameEventType.INSTANCE_XB_UPDATE,
  GameEventType.INSTANCE_ZSXY_RED_UPDATE,
  GameEventType.FB_INTERIOR_UPDATE_RED_DOT,
];

/**
 * List of all battle modes except the main campaign, with the attempts that the player has left in each. A tap opens
 * the window of the mode (`openMode`). A link to this list may highlight a mode until the player scrolls or opens one.
 */
export class InstanceList extends QF_Dialog<'FuBen/InstanceList'> {
  private m_aryFBTem: ListRow[] = [];
  /** Index of the row that a link to this window highlights. */
  private m_nDefaultSelectIdx = NO_ROW;

  constructor() {
    super('FuBen/InstanceList');
    const { view } = this;
    const list = view.getChild('lst_content');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    list.scrollPane?.on('scrollend', this, this.clearHighlight);
    view.getChild('btn_prev').onClick(this, () => turnPage(list, -ROWS_PER_PAGE));
    view.getChild('btn_next').onClick(this, () => turnPage(list, ROWS_PER_PAGE));
  }

  /** Shows the unlocked modes and the next one. A link to this window may contain the id of a mode to highlight. */
  override onDisplay(record: (ComPublicData & { defaultID?: number | string }) | null = null): boolean {
    super.onDisplay(record);
    this.m_aryFBTem = listedRows(
      TemplateReader.getTemplateArray(TemplateReader.FB_LIST),
      (id) => FunctionManage.inst.getOpenLV(id),
      CharData.lv,
    );
    const list = this.view.getChild('lst_content');
    list.numItems = this.m_aryFBTem.length;

    const linkedMode = record && !record.isBack() ? Number(record.defaultID || record.tab || 0) : 0;
    this.m_nDefaultSelectIdx = linkedMode ? this.m_aryFBTem.findIndex(({ id }) => id === linkedMode) : NO_ROW;
    if (this.m_nDefaultSelectIdx >= 0) {
      list.scrollToView(this.m_nDefaultSelectIdx);
      // The tutorial marks the row itself.
      if (SysGameConfig.GUIDE_ONGOING) this.m_nDefaultSelectIdx = NO_ROW;
      this.update();
    }

    // Shortly after the login, some modes have not requested their data yet.
    for (const entry of instanceEntries.values()) entry.requestPending?.();
    for (const change of CHANGES) GameEventManager.on(change, this, this.updateSoon);
    return true;
  }

  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    this.view.getChild('lst_content').numItems = this.m_aryFBTem.length;
  }

  private clearHighlight(): void {
    if (this.m_nDefaultSelectIdx < 0) return;
    this.m_nDefaultSelectIdx = NO_ROW;
    this.update();
  }

  /** Index of a mode's row, for the tutorial. */
  getInstIndById(id: number | string): number {
    return Math.max(
      0,
      this.m_aryFBTem.findIndex((row) => row.id === Number(id)),
    );
  }

  /** Draws a mode with its rewards and the attempts left today, or with the player level that unlocks it. */
  private drawRow(index: number, item: UiOf<'FuBen/InstanceList.lst_content_item'>): void {
    const mode = this.m_aryFBTem[index];
    const { id, desc: note } = mode;
    const neededLevel = FunctionManage.inst.getOpenLV(id);
    const isOpen = CharData.lv >= neededLevel;
    item.name = `instance_${id}`;
    item.data = id;
    item.setPage('cGuide', index === this.m_nDefaultSelectIdx);
    item.setPage('status', !isOpen);

    const picture = item.getChild('lod_bg');
    picture.url = ResConfig.getInstanceBg(mode.img);
    picture.grayed = !isOpen;
    item.getChild('text_name').text = mode.name;
    fillRewards(item.getChild('list_rewards'), mode.rewards);

    showText(
      item.getChild('text_open_level'),
      !isOpen,
      TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, neededLevel),
    );
    showText(item.getChild('text_count'), isOpen, InstanceListLogic.countText(id));
    showText(item.getChild('text_limit'), note !== WITHOUT_NOTE, note);
    item.getChild('img_red_dot').visible = InstanceListLogic.inst.isShowRedPoint(id);

    item.offAll(this);
    item.onClick(this, this.openMode, [mode]);
  }

  /** Opens a mode, or says why the player cannot play it now. */
  private openMode({ id, panel }: ListRow): void {
    this.clearHighlight();
    if (!FunctionManage.inst.IsOpenAndPrompt(id)) return;
    if (!ManageBasis.PanelManage.getPanelData(panel)) {
      prompt(NOT_AVAILABLE_TEXT);
    } else if (id === FunctionManageIdx.INSTANCE_DFDJ && !InstanceDFDJLogic.isOpen()) {
      prompt(Text.DUELS_REST);
    } else if (id === FunctionManageIdx.WMAP_HEROFIGHTING) {
      // The hero battles belong to cities. The window opens at the last cleared one.
      openPanel(panel, { cityId: ManageBasis.classes.WorldMapData.getMaxCityClearanceId() }, thenGuideDone());
    } else {
      openPanel(panel, {}, thenGuideDone());
    }
  }
}

function showText(label: UiObject & { text: string }, isVisible: boolean, text: string): void {
  label.text = text;
  label.visible = isVisible;
}
