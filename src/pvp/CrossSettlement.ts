/*
 * Shows the result of a season from `CrossSettlementLogic.inst.Data`. `onDisplay` decides whether
 * the window may open, starts to listen for the reply, and then either draws the stored result or
 * requests it. `update` fills the servers, the best players, the hero and the events, and runs
 * again with each reply. The events scroll through a tween that starts itself anew after each
 * pass, so `onHide` has to stop it along with the listeners and the figures.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { medalPage } from '../ui/widgets/medals';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { HeroFigures } from './HeroFigures';
import { FlagOf, showServerFlag } from './serverFlag';

const { API } = Proto;
const SLOTS = [1, 2, 3, 4] as const;
const OWN_PLACE_TEXT = 110088;
/** Text for an event of the season (contest of four servers), by the event's type. */
const EVENT_TEXTS = { 502: 110089, 503: 110090, 504: 110091, 505: 110092, 506: 110094, 507: 110095 } as const;
/**
 * Number of rows for the best players; those without an entry are drawn empty.
 */
const PLACES = 10;
/**
 * Figure that is shown when the list of best players is empty.
 */
const DEFAULT_HERO = 2001;
/**
 * Duration of one pass through all events. It is the same for any number of them, so a longer list
 * scrolls faster.
 */
const SCROLL_MS = 6000;

/** Result of a season (contest of four servers): ranking of the servers, best players, and main events. */
export class CrossSettlement extends QF_Dialog<'ActivityCross/CrossSettlement'> {
  private readonly figures = new HeroFigures(0.8);

  constructor() {
    super('ActivityCross/CrossSettlement');
    const { view } = this;
    view.getChild('lod').url = ResConfig.getActivityOpenBg('act_cross');
    view.getChild('lst_rank').setRenderer(this, this.drawPlace);
    view.getChild('lst_message').setRenderer(this, this.drawEvent);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const { inst } = CrossSettlementLogic;
    // The result is shown only once. But when another window has hidden this one, it may return although the player has
    // seen the result.
    if (!record?.isBack() && !inst.isShowSettlement()) return false;
    super.onDisplay(record);
    // Comes before the request below, so that the listener is in place for the reply. It is also
    // needed when a result is stored, since a later reply redraws the window.
    GameEventManager.onMsg(API.ProtoCrossRank_CrossServerResultReq, this, this.update, []);
    // The skeleton of the hero may finish loading after `update` has asked for the figure; this
    // event lets the figure appear then.
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    if (inst.Data) this.update();
    else CrossSettlementLogic.sendCrossServerResult();
    // Stands behind the check that can refuse the window, so a refused attempt does not mark the
    // result as seen.
    inst.crossShowState = false;
    CrossSettlementLogic.sendUpdateResultState();
    return true;
  }

  private update(): void {
    const { Data } = CrossSettlementLogic.inst;
    // The window can be open while the result is still on its way; the reply then runs this method
    // again.
    if (!Data) return;
    const { view } = this;
    // In `fourRank`, `playerUid` holds the id of a server. If the own server is missing, the index
    // is -1: no slot is marked and the text for the own place stays empty.
    const ownIndex = Data.fourRank.findIndex(
      (entry) => num(entry.playerUid) === CrossServerLogic.inst.getOwnServiceID(),
    );
    SLOTS.forEach((slot, i) => this.showServer(slot, i, i === ownIndex));
    view.getChild('text_rank').text = ownIndex < 0 ? '' : TemplateReader.getLanguageById2(OWN_PLACE_TEXT, ownIndex + 1);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.SEASON, Data.issue);
    view.getChild('lst_rank').numItems = PLACES;
    const [best] = Data.gloryList;
    view.setPage('c_data', best ? 0 : 1);
    view.getChild('text_player_name').text = best?.name ?? '';
    // The hero's id stands before the first colon of the icon: "2005:1" gives 2005.
    const hero = best ? Number(best.icon.split(':')[0]) : DEFAULT_HERO;
    this.figures.show(view.getChild('com_hero').getChild('point_hero'), hero);
    this.scrollEvents(Data.memorabilia.length);
  }

  private showServer(slot: (typeof SLOTS)[number], index: number, isOwn: boolean): void {
    const place = this.view.getChild(`com_rank${slot}`);
    const entry = CrossSettlementLogic.inst.Data?.fourRank[index];
    place.setPage('c_State', entry ? 0 : 1);
    place.setPage('rankType', isOwn);
    showServerFlag(place.getChild('com_slot'), entry?.icon ?? '', FlagOf.RANKED);
    // `getServiceName` returns an empty string for a server it does not know, hence `||` and not
    // `??`: the name in the result then takes its place.
    place.getChild('textname').text = entry
      ? CrossServerLogic.inst.getServiceName(num(entry.playerUid)) || entry.name
      : '';
    place.getChild('textpower').text = entry
      ? TemplateReader.getLanguageById2(Text.PLAIN_POINTS, ComFunConfig.frameValue2(num(entry.value)))
      : '';
  }

  private drawPlace(index: number, item: UiOf<'ActivityCross/CrossSettlement.lst_rank_item'>): void {
    const entry = CrossSettlementLogic.inst.Data?.gloryList[index];
    item.setPage('c_rank', medalPage(index + 1));
    item.setPage('c_data', entry ? 0 : 1);
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_name').text = entry?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(item.getChild('com_playerhead'), entry?.icon);
    // Removes the handler of an earlier drawing, so that one tap opens one profile and an empty
    // row opens none.
    item.offAll(this);
    const uid = num(entry?.playerUid ?? 0);
    if (uid) item.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true }));
  }

  private drawEvent(index: number, item: UiOf<'ActivityCross/CrossSettlement.lst_message_item'>): void {
    const lines = CrossSettlementLogic.inst.Data?.memorabilia ?? [];
    // The list has twice as many items as there are events. With 5 events, item 7 shows event 2
    // again. Without events the list has no items, so there is no division by 0 here.
    const { playerUid, value } = lines[index % lines.length];
    // In an event, `playerUid` holds the type, such as 502, and `value` the number for the text. A
    // type without a text leaves the title empty.
    const text = EVENT_TEXTS[num(playerUid) as keyof typeof EVENT_TEXTS];
    item.getChild('title').text = text ? TemplateReader.getLanguageById2(text, num(value)) : '';
  }

  /** Fills the list with the events twice, so that the scrolling text can start again without a visible jump. */
  private scrollEvents(lines: number): void {
    const list = this.view.getChild('lst_message');
    const pane = list.scrollPane;
    list.numItems = 2 * lines;
    // Two rows are needed to measure the distance between them. A single event is enough, as it
    // fills both; with none, nothing scrolls.
    const first = list.getChildAt(0);
    const second = list.getChildAt(1);
    if (!pane || !first || !second) return;
    // `update` may run again during a pass. Without this, the old and the new tween would both
    // move the list.
    Tween.clearAll(pane);
    const scrollOnce = () => {
      pane.posY = 0;
      // The distance is the height of the first copy: 5 events with rows 40 apart scroll by 200.
      // There the second copy looks just like the start, so going back to 0 is not noticed.
      Tween.to(pane, { posY: lines * (second.y - first.y) }, SCROLL_MS, undefined, Callback.of(this, scrollOnce));
    };
    scrollOnce();
  }

  override onHide(): void {
    super.onHide();
    const pane = this.view.getChild('lst_message').scrollPane;
    // Otherwise the callback at the end of each pass would keep starting the next one in the
    // hidden window.
    if (pane) Tween.clearAll(pane);
    GameEventManager.offAllCaller(this);
    this.figures.clear();
  }
}
