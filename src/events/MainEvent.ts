import { CityWarLogic } from '../citywar/CityWarLogic';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import type { Page } from '../ui/framework/Page';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { LimitTimeArenaLogic } from '../pvp/limitArena/LimitTimeArenaLogic';
import { EveDynasty } from './EveDynasty';
import { EveRmapBoss } from './boss/EveRmapBoss';
import { EveWorldBoss } from './boss/EveWorldBoss';
import { EveDemonArmy } from './demons/EveDemonArmy';
import { EveArrow } from './pages/EveArrow';
import { EveFood } from './pages/EveFood';
import { EveGodBox } from './pages/EveGodBox';
import { EveGodHero } from './pages/EveGodHero';
import { EveQA } from './pages/EveQA';
import { EveEscort } from './EveEscort';
import { EveKingMission } from './EveKingMission';
import { EveCrossServerDynasty, EveFourServerWar } from './EveServerWars';
import { EveLimitTimeArena } from './EveLimitTimeArena';
import { BOSSES, type EventRecord, getEventInfo, getEventMixOpenTime, openEvents } from './eventRows';
import { eventKinds } from './listedEvents';
import { type EventRow } from './eventInfo';
import { MainEventData } from './MainEventData';
import { WorldBossData } from './WorldBossData';
import { WorldBossLogic } from './WorldBossLogic';
import { TimeAxis } from './TimeAxis';
import { showScrollArrows } from './eventArrows';

// The event dialog. On one side is a list of all events of the server with their countdowns, for example a fight
// against a boss or a war. Beside it is the page of the chosen event. `onClickItem` shows this page.
//
// `UpData` draws the list again after a change, because events may have opened or ended. `TimeUpData` is called every
// second: it only updates the countdowns, and calls `UpData` if the list has changed.

const { API } = Proto;
const UPDATE_EVENTS = [
  GameEventType.ACTIVITY_UPDATE,
  GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE,
  GameEventType.ARROW_UPDATE,
  GameEventType.CITY_UPDATE,
  GameEventType.DYNASTY_LOGIC_UPDATE,
  GameEventType.ESCORT_DOUBLE_TIME,
  GameEventType.FOUR_SERVER_WAR_UPDATE,
  GameEventType.KING_MISSION_UPDATE,
  GameEventType.TAXES_UPDATE,
  GameEventType.TIME_AXIS_UPDATE,
] as const;
const UPDATE_REPLIES = [
  API.ProtoEscort_EscortGetBaseEscortInfoReq,
  API.ProtoEscort_EscortReceiveEscortAwardReq,
  API.ProtoEscort_EscortReceiveEscortLvAwardReq,
  API.ProtoCampaign_CampaignGetBuyCountReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
  API.ProtoWorldBoss_DemonArmyTrialInfoReq,
  API.ProtoWorldBoss_DemonArmyTrialRewardReq,
  API.ProtoWorldBoss_WorldBossFirstDayInfoReq,
  API.ProtoWorldBoss_WorldBossGetRewardReq,
  API.ProtoWorldBoss_WorldBossInitReq,
] as const;

/** Page of the dialog. `onDisplay` receives the row of the event each time the event is chosen. */
type HubPage = Page & { onDisplay(record?: EventRecord): boolean };

/** Event dialog: a list of events, and the page of the chosen one. */
export class MainEvent extends QF_Dialog<'AcEvent/Index'> {
  /** Classes of the pages, by the column `template`. */
  static readonly COM_KEY: Record<string, new () => HubPage> = {
    EveArrow,
    EveCrossServerDynasty,
    EveDemonArmy,
    EveDynasty,
    EveEscort,
    EveFood,
    EveFourServerWar,
    EveGodBox,
    EveGodHero,
    EveKingMission,
    EveLimitTimeArena,
    EveQA,
    EveRmapBoss,
    EveWorldBoss,
    TimeAxis,
  };

  /** The listed events, in the order of the list. */
  eventData: EventRow[] = [];
  /** Pages that have been opened, by the column `template`. They are kept for the next time. */
  readonly SelectPartIns = new Map<string, HubPage>();
  /** The page in the dialog. It stays there after closing, until `onClickItem` shows an event again. */
  private CurrSelectPart: HubPage | null = null;
  /** The chosen event, whose page is shown; null while the dialog is closed. */
  private shownEvent: EventRow | null = null;
  private readonly list = this.view.getChild('list_Event');

  constructor() {
    super('AcEvent/Index');
    this.list.setRenderer(this, this.ItemRenderer);
    this.list.on('clickitem', this, this.onClickItem);
    this.list.scrollPane?.on('scroll', this, () => showScrollArrows(this.view));
  }

  /** Opens the page of the event that `record` names, otherwise the first one in the list. */
  override onDisplay(record: MainEventData | null = null): boolean {
    const request = record ?? new MainEventData();
    super.onDisplay(request);
    this.eventData = openEvents();
    if (!this.eventData.length) return false;
    for (const type of UPDATE_EVENTS) GameEventManager.on(type, this, this.UpData);
    for (const code of UPDATE_REPLIES) GameEventManager.onMsg(code, this, this.UpData);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.TimeUpData);
    this.requestData();
    this.UpData();
    this.TimeUpData();
    const index = this.indexToOpen(request);
    this.list.selectedIndex = index;
    this.list.scrollToView(index);
    this.onClickItem();
    showScrollArrows(this.view);
    return true;
  }

  private indexToOpen({ tab: eventId, tabml: opensBoss }: MainEventData): number {
    if (eventId) return this.getMainEventIdxById(eventId);
    if (!opensBoss) return 0;
    const bossIndex = this.eventData.findIndex(({ id }) => BOSSES.includes(id));
    return Math.max(0, bossIndex);
  }

  /** Shows the page of the event that is selected in the list. */
  private onClickItem(): void {
    const row = this.eventData[this.list.selectedIndex];
    if (!row) return;
    // A tap on the shown event does not open its page again.
    if (row !== this.shownEvent) {
      this.CurrSelectPart?.onHide();
      this.shownEvent = row;
      const page = this.SelectPartIns.get(row.template) ?? this.CreateEventUi(row.template);
      page.onDisplay(row);
      this.CurrSelectPart = page;
      this.view.getChild('load_content').component = page;
    }
    // The dialog opens with the same data when the player returns from a battle: it must show this event again.
    if (this.panelData) (this.panelData as MainEventData).tab = row.id;
    // A step of the tutorial asks the player to choose an event.
    if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
    // Gives the page the size of its place in the dialog.
    this.resize();
  }

  private CreateEventUi(template: string): HubPage {
    const page = new MainEvent.COM_KEY[template]();
    this.SelectPartIns.set(template, page);
    return page;
  }

  /** Requests what the list and the pages show, except data that the server sends without a request. */
  private requestData(): void {
    LimitTimeArenaLogic.sendLimitArenaInfo(false);
    CityWarLogic.cityWarAtkNpcRankReq();
    WorldBossLogic.sendWorldBossInit();
    if (WorldBossData.inst.worldBossOpenId === WorldBossData.WMAPBoss) WorldBossLogic.sendWorldBossRankAward();
  }

  protected override onNewDay(): void {
    this.requestData();
  }

  getMainEventIdxById(id: number): number {
    return Math.max(
      0,
      this.eventData.findIndex((row) => row.id === id),
    );
  }

  /** Draws the list again. The chosen event stays selected; if it has ended, the first event is chosen. */
  private UpData(): void {
    const chosenId = this.shownEvent?.id;
    this.eventData = openEvents();
    this.list.numItems = this.eventData.length;
    if (chosenId === undefined) return;
    // 0 if the event has ended.
    const index = this.getMainEventIdxById(chosenId);
    this.list.selectedIndex = index;
    const hasChosenEnded = this.eventData[index]?.id !== chosenId;
    if (hasChosenEnded) this.onClickItem();
  }

  ItemRenderer(index: number, item: UiOf<'AcEvent/Index.list_Event_item'>): void {
    const row = this.eventData[index];
    item.name = `event_${row.id}`;
    item.setPage('c_tab', row.tab);
    item.getChild('title').text = row.name;
    item.icon = `ui://AcEvent/event_${row.id}`;
    drawDot(item, row);
  }

  /** Called every second: updates the countdown and the red dot of each event in the list. */
  private TimeUpData(): void {
    const now = CharData.time;
    const nextEventId = getEventMixOpenTime(this.eventData, now);
    this.eventData.forEach((row, i) => {
      const item = this.list.getChildAt(i) as UiOf<'AcEvent/Index.list_Event_item'> | null;
      if (!item) return;
      const { state, text, isDouble = false } = getEventInfo(row, now, nextEventId);
      item.setPage('notice', state);
      item.setPage('c_reward', isDouble);
      const timeText = item.getChild('text_time');
      timeText.text = text;
      timeText.visible = !!text;
      drawDot(item, row);
    });
    // The list of events changes when a war ends or a new day begins.
    const idsOf = (events: EventRow[]) => String(events.map(({ id }) => id));
    if (idsOf(openEvents()) !== idsOf(this.eventData)) this.UpData();
  }

  override resize(): void {
    super.resize();
    const place = this.view?.getChild('load_content');
    if (!this.CurrSelectPart || !place) return;
    this.CurrSelectPart.view.setSize(place.width, place.height);
    this.CurrSelectPart.setXY(0, 0);
  }

  override onHide(): void {
    super.onHide();
    this.CurrSelectPart?.onHide();
    this.shownEvent = null;
  }
}

const drawDot = (item: UiOf<'AcEvent/Index.list_Event_item'>, { id }: EventRow) =>
  item.showRedPoint(eventKinds.get(id)!.hasNews(), 2, 0, 10);
