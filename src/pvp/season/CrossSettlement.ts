import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { medalPage } from '../../ui/widgets/medals';
import { CrossServerLogic } from './CrossServerLogic';
import { CrossSettlementLogic } from './CrossSettlementLogic';
import { HeroFigures } from '../HeroFigures';
import { FlagOf, showServerFlag } from './serverFlag';

const { API } = Proto;
const SLOTS = [1, 2, 3, 4] as const;
const OWN_PLACE_TEXT = 110088;
/** Text for an event of the season (contest of four servers), by the event's type. */
const EVENT_TEXTS = { 502: 110089, 503: 110090, 504: 110091, 505: 110092, 506: 110094, 507: 110095 } as const;
const PLACES = 10;
const DEFAULT_HERO = 2001;
const SCROLL_MS = 6000;

/**
 * Result of a season (contest of four servers): ranking of the servers, best players, and main events, which scroll by
 * without an end. The player sees it once. If the result has not arrived when the window opens, the window requests it,
 * and the reply calls `update`.
 */
export class CrossSettlement extends QF_Dialog<'ActivityCross/CrossSettlement'> {
  private readonly figures = new HeroFigures(0.8);

  constructor() {
    super('ActivityCross/CrossSettlement');
    const { view } = this;
    view.getChild('lod').url = ResConfig.getActivityOpenBg('act_cross');
    view.getChild('lst_rank').setRenderer(this, this.drawPlace);
    view.getChild('lst_message').setRenderer(this, this.drawEvent);
  }

  /** Shows the result of the season, which then counts as seen. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const { inst } = CrossSettlementLogic;
    // The result is shown only once. But after another window has hidden it, it may appear again.
    const wasHidden = !!record?.isBack();
    if (!wasHidden && !inst.isShowSettlement()) return false;
    super.onDisplay(record);
    GameEventManager.onMsg(API.ProtoCrossRank_CrossServerResultReq, this, this.update, []);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    if (inst.Data) this.update();
    else CrossSettlementLogic.sendCrossServerResult();
    // `crossShowState` means that the player has not seen the result yet.
    inst.crossShowState = false;
    CrossSettlementLogic.sendUpdateResultState();
    return true;
  }

  /** Shows the result when the server has sent it. */
  private update(): void {
    const { Data: result } = CrossSettlementLogic.inst;
    if (!result) return;
    const { view } = this;
    const ownServer = CrossServerLogic.inst.getOwnServiceID();
    const ownIndex = result.fourRank.findIndex(({ playerUid: server }) => num(server) === ownServer);
    SLOTS.forEach((slot, i) => this.showServer(slot, i, i === ownIndex));
    view.getChild('text_rank').text = ownIndex < 0 ? '' : TemplateReader.getLanguageById2(OWN_PLACE_TEXT, ownIndex + 1);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.SEASON, result.issue);
    view.getChild('lst_rank').numItems = PLACES;
    this.showBestPlayer();
    this.scrollEvents(result.memorabilia.length);
  }

  /** Shows name and figure of the best player of this server. */
  private showBestPlayer(): void {
    const { view } = this;
    const best = CrossSettlementLogic.inst.Data?.gloryList[0];
    view.setPage('c_data', !best);
    view.getChild('text_player_name').text = best?.name ?? '';
    // `icon` is "hero:frame".
    const hero = best ? Number(best.icon.split(':')[0]) : DEFAULT_HERO;
    this.figures.show(view.getChild('com_hero').getChild('point_hero'), hero);
  }

  /** Shows a server with its points. `index` is its place in the ranking, from 0. */
  private showServer(slot: (typeof SLOTS)[number], index: number, isOwn: boolean): void {
    const card = this.view.getChild(`com_rank${slot}`);
    const server = CrossSettlementLogic.inst.Data?.fourRank[index];
    card.setPage('c_State', !server);
    card.setPage('rankType', isOwn);
    showServerFlag(card.getChild('com_slot'), server?.icon ?? '', FlagOf.RANKED);
    if (!server) {
      card.getChild('textname').text = card.getChild('textpower').text = '';
      return;
    }
    // In this ranking, `playerUid` is the id of a server.
    const { playerUid: serverId, value: points } = server;
    card.getChild('textname').text = CrossServerLogic.inst.getServiceName(num(serverId)) || server.name;
    card.getChild('textpower').text = TemplateReader.getLanguageById2(
      Text.PLAIN_POINTS,
      ComFunConfig.frameValue2(num(points)),
    );
  }

  /** Shows one of the best players of this server. A tap opens his profile. */
  private drawPlace(index: number, row: UiOf<'ActivityCross/CrossSettlement.lst_rank_item'>): void {
    const player = CrossSettlementLogic.inst.Data?.gloryList[index];
    const place = index + 1;
    row.setPage('c_rank', medalPage(place));
    row.setPage('c_data', !player);
    row.getChild('text_rank').text = String(place);
    row.getChild('text_name').text = player?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_playerhead'), player?.icon);
    row.offAll(this);
    const uid = num(player?.playerUid ?? 0);
    if (uid) row.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid, fromKF: true }));
  }

  /** Shows how often something was done in the season, for example "Battles fought: 300". */
  private drawEvent(index: number, row: UiOf<'ActivityCross/CrossSettlement.lst_message_item'>): void {
    const events = CrossSettlementLogic.inst.Data?.memorabilia ?? [];
    // The list has all events twice, see `scrollEvents`.
    const { playerUid: type, value: count } = events[index % events.length];
    const text = EVENT_TEXTS[num(type) as keyof typeof EVENT_TEXTS];
    row.getChild('title').text = text ? TemplateReader.getLanguageById2(text, num(count)) : '';
  }

  /** Fills the list with the events twice, so that the scrolling text can start again without a visible jump. */
  private scrollEvents(events: number): void {
    const list = this.view.getChild('lst_message');
    const { scrollPane } = list;
    list.numItems = 2 * events;
    const firstRow = list.getChildAt(0);
    const secondRow = list.getChildAt(1);
    if (!scrollPane || !firstRow || !secondRow) return;
    Tween.clearAll(scrollPane);
    const heightOfEvents = events * (secondRow.y - firstRow.y);
    const scrollOnce = () => {
      scrollPane.posY = 0;
      Tween.to(scrollPane, { posY: heightOfEvents }, SCROLL_MS, undefined, Callback.of(this, scrollOnce));
    };
    scrollOnce();
  }

  override onHide(): void {
    super.onHide();
    const pane = this.view.getChild('lst_message').scrollPane;
    if (pane) Tween.clearAll(pane);
    GameEventManager.offAllCaller(this);
    this.figures.clear();
  }
}
