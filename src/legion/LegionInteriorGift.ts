/*
 * Fills a window with two lists, the legion's gifts and a log of text entries. Neither list has a
 * copy of its data: the renderers look up entries in LegionData by index while they draw. Opening
 * the window sends a request and draws what is already held, and two events redraw it later. A
 * click on a gift's button only sends its ids, so the row changes with a later redraw.
 */
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const FROM_TEXT = 601844;
/** Page of the controller `row` for entries of the log. */
const LOG_ROW = 2;

/** Gifts that members have brought for the whole legion. */
export class LegionInteriorGift extends QF_Window<'Legion/LegionInteriorGift'> {
  constructor() {
    super('Legion/LegionInteriorGift');
    const { view } = this;
    view.getChild('lod_gift_bg').url = ResConfig.getLegionBg();
    const gifts = view.getChild('list_item');
    // A virtual list reuses a few row objects while it scrolls, so the renderers must set
    // everything that differs between entries.
    gifts.setVirtual();
    gifts.setRenderer(this, this.drawGift);
    const log = view.getChild('list_log');
    log.setVirtual();
    log.setRenderer(this, this.drawLine);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    LegionLogic.sendActivetGetGiftNewInfo();
    this.update();
    for (const name of ['list_log', 'list_item'] as const) this.view.getChild(name).scrollToView(0);
    GameEventManager.on(GameEventType.LEGION_INTERIOR_GIFT, this, this.update);
    GameEventManager.on(GameEventType.LEGION_INTERIOR_UPDATE, this, this.update);
    return true;
  }

  /**
   * The counts must match the arrays at each redraw, because the renderers use the row index
   * without checking it.
   */
  update(): void {
    const { m_sLegionHasActGift: gifts, m_sLegionInteriorData } = LegionData.inst;
    this.view.getChild('list_log').numItems = m_sLegionInteriorData.m_aryGiftLog.length;
    this.view.getChild('list_item').numItems = gifts.length;
    const hasNoGift = !gifts.length;
    this.view.setPage('c_show', hasNoGift);
  }

  /** Draws an entry of the log, "text id,value,…". */
  private drawLine(index: number, item: UiOf<'Legion/LegionInteriorGift.list_log_item'>): void {
    // "601844,Ann" gives the text id 601844 and the values ["Ann"]. Each comma starts a new value,
    // and an entry without one has no values.
    const [textId, ...values] = LegionData.inst.m_sLegionInteriorData.m_aryGiftLog[index].split(',');
    item.setPage('row', LOG_ROW);
    item.getChild('title').text = TemplateReader.getLanguageById2(Number(textId) as TextId, ...values);
  }

  /** Draws a gift box: who has brought it, how often it can still be opened, and a bubble with what it contains. */
  private drawGift(index: number, item: UiOf<'Legion/LegionInteriorGift.list_item_item'>): void {
    const { m_uid, m_name, m_giftId, m_giftNum } = LegionData.inst.m_sLegionHasActGift[index];
    const box = TemplateReader.getTemplateById(TemplateReader.ITEM, m_giftId);
    const icon = item.getChild('btn_icon');
    ComSlot.createEx(icon, { itemID: m_giftId, isClick: false });
    // A reused row still has the handler of its previous gift; without this call, one click would
    // run both.
    icon.offAll(this);
    icon.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
        reward: box?.data,
        title: box?.name,
        ArrowState: BubblePosition.BELOW,
        BoxCom: icon,
      }),
    );
    item.getChild('text_name').text = TemplateReader.getLanguageById2(FROM_TEXT, m_name);
    item.getChild('text_boxname').text = box?.name ?? '';
    // With `||`, a quality of 0 counts as 1, just like an unknown item.
    item.getChild('text_boxname').color = ResConfig.getTxtQulityColor(box?.quality || 1);
    item.getChild('text_time').text = TemplateReader.getLanguageById2(Text.USES_LEFT, m_giftNum);
    const button = item.getChild('btn_get');
    button.showRedPoint(true);
    button.offAll(this);
    // The ids are fixed when the row is drawn, so a click concerns the gift shown even if the
    // array has changed since.
    button.onClick(this, () => LegionLogic.sendActivetGetGiftNew(m_giftId, m_uid));
  }
}
