import { ComFunConfig } from '../../core/ComFunConfig';
import { MINUTE } from '../../core/day';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { type BaseTreasureClass, KINGS_TREASURE, TreasureStage } from '../BaseTreasureClass';
import { MinisterLogic } from '../MinisterLogic';
import { kingsLegion } from '../kingsLegion';
import { PalaceData } from '../PalaceData';
import { readChests, treasurePlace } from '../treasurePlace';
import type { PalaceVisitData } from './records';
import { OpenOnReply } from './OpenOnReply';
import { isPalaceTreasureNoOpen } from '../kingsTreasure';
import { sendGetFactionKingTreasureInfo, sendeOpenFactionKingTreasure } from '../treasureRequests';
import { goToTreasure } from './goToTreasure';
import { priceOfNextMove, priceOfNextSearch, refreshTreasure } from './refreshTreasure';

type Treasure = RowOf<typeof TemplateReader.HLMAPKINGDOMTREASURE>;
type Chest = UiOf<'Palace/treasure_chest'>;

const { API } = Proto;
const TREASURE_INFO = API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq;
const KING_OF_TEXT = 802054;
const FREE_REFRESH_AND_GATHERING_TEXT = 802069;
const GATHERING_TEXT = 802068;
const OPEN_WITHIN_TEXT = 802082;
const UNKNOWN_TEXT = 802070;
const NO_DISTANCE_TEXT = 802080;
const OTHER_SERVER_TEXT = 601879;
const NOT_BETTER_TEXT = 802072;
const BETTER_TEXT = 802073;
const NEW_PLACE_TEXT = 802074;
const COUNT_SECONDS = 915060;
/** Milliseconds in which the text with the number of additional chests fades in, and later fades out. */
const GAIN_FADE_MS = 300;
const UNKNOWN_COUNT = '???';
const UNKNOWN_AREA_PICTURE = 'ui://Palace/gs2';

/**
 * Whether the next search for better chests, or the next move of the treasure, is free. The UI controllers "c_num"
 * (search) and "c_area" (move) show the layout with this number.
 */
enum Refresh {
  FREE,
  COSTS,
  UNAVAILABLE,
}

/** Layouts of the window for the king's treasure, in the UI controller "c_state". */
enum TreasurePage {
  /** The king can open the treasure, and has a free search or move left. */
  FREE_REFRESH,
  PAID_REFRESHES,
  ANNOUNCED_OR_OPEN,
  OVER,
  /** The king cannot open his treasure until the world boss and its treasure are gone from the field map. */
  BARRED,
  NO_KING,
}

/**
 * The king's treasure on the field map: the king searches for better chests, moves the treasure and opens it; all players
 * see where it is. `updateTreasure` draws the window, and `showTimes` updates it every second. Searches and moves are shown
 * with an animation, during which the window is not redrawn (`isAnimating`).
 */
export class PalaceTreasure extends QF_Dialog<'Palace/com_treasure'> {
  private readonly panelOpener = new OpenOnReply(P.PALACE_TREASURE);
  private chests: { element: number; count: number | string }[] = [];
  private foundTreasure: Treasure | undefined;
  private lowestTreasure: Treasure | undefined;
  private areaName = '';
  /**
   * Whether the animation after a search for chests or a move of the treasure is running. The window must not be
   * redrawn before it ends.
   */
  private isAnimating = false;

  constructor() {
    super('Palace/com_treasure');
    const { view } = this;
    view.getChild('lst_item').setRenderer(this, this.drawChest);
    view.getChild('btn_refresh1').onClick(this, () => refreshTreasure({ isSearch: true }));
    view.getChild('btn_refresh2').onClick(this, () => refreshTreasure({ isSearch: false }));
    view.getTransition('ani_resh_area').setHook('true', Callback.of(this, this.finishAnimation, [], false));
    for (const name of ['btn_open', 'btn_go'] as const) view.getChild(name).onClick(this, this.openOrGo);
    view.getChild('btn_other').onClick(this, () => {
      if (PalaceData.inst.getTreasureInfo(KINGS_TREASURE)) goToTreasure();
    });
    view.getChild('btn_log').onClick(this, () => openPanel(P.PALACE_TREASURE_LOG));
    view.getChild('btn_search').onClick(this, () =>
      openPanel(P.PALACE_TREASURE_SMALLMAP, {
        AllArea: this.lowestTreasure?.area ?? '',
        CurrArea: this.ownTreasure?.AreaPos ?? '',
      }),
    );
  }

  private get ownTreasure() {
    return PalaceData.inst.TreasureInfoMap.get(KINGS_TREASURE);
  }

  private get isKing(): boolean {
    return MinisterLogic.inst.isKing();
  }

  /** Requests the treasure first. The reply opens the window again, with `isResp`. */
  override onDisplay(record: PalaceVisitData): boolean {
    // A player who comes back from another window (`isBack`) sees the treasure as he left it.
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(TREASURE_INFO, () => sendGetFactionKingTreasureInfo());
      return false;
    }
    super.onDisplay(record);
    this.isAnimating = false;
    this.updateTreasure();

    for (const type of [E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, () => this.updateTreasure());
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
    const search = API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq;
    GameEventManager.onMsg(search, this, this.showSearchResult);
    const move = API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq;
    GameEventManager.onMsg(move, this, () => {
      prompt(NEW_PLACE_TEXT);
      this.startAnimation();
      this.view.getTransition('ani_resh_area').play();
    });
    for (const code of [
      TREASURE_INFO,
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      API.ProtoFaction_FactionGetFactionSimpleInfoReq,
    ])
      GameEventManager.onMsg(code, this, () => this.updateTreasure());
    return true;
  }

  protected override onNewDay(): void {
    sendGetFactionKingTreasureInfo();
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('ani_resh_area').stop();
    this.isAnimating = false;
  }

  private updateTreasure(): void {
    if (this.isAnimating) return;
    this.showKing();
    this.showChests();
    this.showTimes();
    this.showArea();
  }

  /** Names the king to whom the treasure belongs. Other players see the window without the king's buttons. */
  private showKing(): void {
    const { view } = this;
    const legion = kingsLegion();
    if (legion) {
      const nameWithoutTag = legion.leaderName.replace(/^.*\]/, '');
      view.getChild('text_desc').text = TemplateReader.getLanguageById2(
        KING_OF_TEXT,
        PalaceData.inst.TSeasor,
        ComFunConfig.getFormatName(legion.strIconName, nameWithoutTag),
      );
    }
    const canOnlyWatch = !legion || !this.isKing;
    view.setPage('c_power', canOnlyWatch);
  }

  /** Shows the treasure's name, and how many chests of each kind it has. */
  private showChests(): void {
    const { view } = this;
    const treasures = TemplateReader.getTemplateArray(TemplateReader.HLMAPKINGDOMTREASURE).filter(
      ({ type }) => type === KINGS_TREASURE,
    );
    this.foundTreasure = treasures.find(({ id }) => id === this.ownTreasure?.treasureId);
    this.lowestTreasure = lowestOf(treasures);
    // Until the king's first search, shows the kinds of chests of the lowest treasure, with "???" as their numbers.
    this.chests = this.foundTreasure
      ? readChests(this.foundTreasure)
      : readChests(this.lowestTreasure).map(({ element }) => ({ element, count: UNKNOWN_COUNT }));
    view.getChild('lst_item').numItems = this.chests.length;
    // The shown name is always that of the lowest treasure.
    view.getChild('text_name').text = this.lowestTreasure?.desc ?? '';
  }

  /** Shows a kind of chests and their number. A tap shows what is in them. */
  private drawChest(index: number, chest: Chest): void {
    const { element, count } = this.chests[index];
    const chestRow = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element);
    chest.setPage('c_lv', (chestRow?.lv ?? 1) - 1);
    chest.getChild('text_num').text = String(count);
    // The number of additional chests fades in after a search.
    chest.getChild('text_resh_num').alpha = 0;
    chest.offAll(this);
    chest.onClick(this, () =>
      openPanel(P.PALACE_TREASURE_TIPE, { areaName: this.areaName, elementId: this.chests[index].element }),
    );
  }

  /** Shows the area in which the treasure is, and its distance from the player. */
  private showArea(): void {
    const place = this.ownTreasure?.AreaPos;
    if (!place) {
      const unknownArea = { name: TemplateReader.getLanguageById(UNKNOWN_TEXT), picture: UNKNOWN_AREA_PICTURE };
      this.drawArea(unknownArea, TemplateReader.getLanguageById(NO_DISTANCE_TEXT));
      return;
    }
    const { area, distance } = treasurePlace(place);
    const picture = area ? ResConfig.getResouResTe(area.pic) : UNKNOWN_AREA_PICTURE;
    this.drawArea({ name: area?.name ?? '', picture }, distance);
  }

  private drawArea({ name, picture }: { name: string; picture: string }, distance: string): void {
    const { view } = this;
    this.areaName = name;
    view.getChild('text_city').text = name;
    view.getChild('lod_city').url = picture;
    view.getChild('text_distance').text = distance;
  }

  private showTimes(): void {
    if (this.isAnimating) return;
    const now = CharData.time;
    if (kingsLegion()) this.showOwnTreasure(now);
    else this.view.setPage('c_state', TreasurePage.NO_KING);
    this.showOthers(now);
  }

  /** Shows the treasure of the player's own king: the next search and move, the other buttons, and the times. */
  private showOwnTreasure(now: number): void {
    const stage = PalaceData.inst.TreasureState(KINGS_TREASURE, now);
    const isClosed = stage === TreasureStage.CLOSED;
    this.drawPrice('com_cost1', priceOfNextSearch());
    this.drawPrice('com_cost2', priceOfNextMove());
    this.drawRefreshButtons(isClosed);
    const page = pageOf(stage, now);
    this.view.setPage('c_state', page);

    // The button that leads to the treasure is hidden from the king until he has opened it.
    const canOpen = isClosed && this.isKing;
    this.view.getChild('btn_go').visible = !canOpen;
    // When no better chests can be found, a glow invites the king to open the treasure.
    this.view.getChild('ani_open').visible = canOpen && this.isBest;
    this.drawTexts(page, now);
  }

  private drawPrice(name: 'com_cost1' | 'com_cost2', { item, count }: { item: number; count: number }): void {
    const label = this.view.getChild(name);
    label.getChild('icon').url = ResConfig.getUItemIconUrl(item);
    label.getChild('title').text = String(count);
  }

  /** Whether the king can find no better chests at the current level of the world. */
  private get isBest(): boolean {
    return !!this.foundTreasure && this.foundTreasure.lv >= highestTreasure();
  }

  /** Shows the buttons with which the king searches for better chests and moves the treasure before he opens it. */
  private drawRefreshButtons(isClosed: boolean): void {
    const { view, isBest } = this;
    // Each of the two actions is free, costs gold, or is impossible now.
    const search = isClosed && !isBest ? refreshAt(priceOfNextSearch().count) : Refresh.UNAVAILABLE;
    const move = isClosed ? refreshAt(priceOfNextMove().count) : Refresh.UNAVAILABLE;
    view.setPage('c_num', search);
    view.getChild('text_best').visible = isBest;
    view.setPage('c_area', move);
    // The search button glows as long as a search is possible, the other one only while a move is free.
    view.getChild('btn_refresh1').setPage('c_ani', search !== Refresh.UNAVAILABLE);
    view.getChild('btn_refresh2').setPage('c_ani', move === Refresh.FREE);
  }

  /** Shows how much time the king has left to open the treasure, and when players can gather the chests. */
  private drawTexts(page: TreasurePage, now: number): void {
    const { view, ownTreasure } = this;
    if (ownTreasure) {
      const time = timeLeft(ownTreasure.LimitTime, now);
      view.getChild('text_limited').text = TemplateReader.getLanguageById2(OPEN_WITHIN_TEXT, time);
    }
    const isBeforeOpening = page === TreasurePage.FREE_REFRESH || page === TreasurePage.PAID_REFRESHES;
    if (isBeforeOpening) {
      // How long after the opening players can gather the chests.
      const minutes = numberSetting(Setting.TREASURE_NOTICE) / MINUTE;
      const text = page === TreasurePage.FREE_REFRESH ? FREE_REFRESH_AND_GATHERING_TEXT : GATHERING_TEXT;
      view.getChild('text_time').text = TemplateReader.getLanguageById2(text, minutes);
    } else if (page === TreasurePage.ANNOUNCED_OR_OPEN && ownTreasure) {
      // Counts down to the beginning of the gathering, then to its end. All players except the king see the second text.
      const text = gatheringTime(ownTreasure, now);
      view.getChild('text_time').text = text;
      view.getChild('text_nopower_time').text = text;
    }
  }

  /**
   * Shows the treasure of another server, which can be on the field map during a season (a contest of four servers).
   */
  private showOthers(now: number): void {
    const { inst: servers } = CrossServerLogic;
    const isSeason = servers.isCrossService();
    const treasure = isSeason ? PalaceData.inst.getTreasureInfo(KINGS_TREASURE, now) : null;
    const isOfOtherServer = !!treasure && treasure.ServerId !== servers.getOwnServiceID();
    const { view } = this;
    view.getChild('btn_other').visible = view.getChild('text_other_time').visible = isOfOtherServer;
    if (!isOfOtherServer) return;
    const serverName = `[${servers.getServiceName(treasure.ServerId)}]`;
    view.getChild('btn_other').title = TemplateReader.getLanguageById2(OTHER_SERVER_TEXT, serverName);
    view.getChild('text_other_time').text = ComFunConfig.frameTime(Math.max(0, treasure.EndTime - now));
  }

  /** After the king's search for a better treasure: counts up the number of its chests of each kind. */
  private showSearchResult({
    treasureId,
  }: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq'>): void {
    // Better treasures have higher ids.
    const isNoBetter = this.foundTreasure && this.foundTreasure.id >= treasureId;
    if (isNoBetter) {
      prompt(NOT_BETTER_TEXT);
      // Updates the price of the next search.
      this.showTimes();
      return;
    }

    prompt(BETTER_TEXT);
    const newChests = readChests(TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, treasureId));
    this.startAnimation();

    const countingMs = 1000 * numberSetting(COUNT_SECONDS);
    const list = this.view.getChild('lst_item');
    newChests.forEach(({ count }, index) => {
      const chest = list.getChildAt(index) as Chest | null;
      const countBefore = Number(this.chests[index]?.count) || 0;
      if (chest && count !== countBefore) this.countUp(chest, countBefore, count, countingMs);
    });
    // The gain of each kind of chests fades in before the counting, and out after it.
    timer.once(2 * GAIN_FADE_MS + countingMs, this, this.finishAnimation);
  }

  /** Fades in the number of additional chests, counts up to the new number, and fades the gain out again. */
  private countUp(chest: Chest, from: number, to: number, countingMs: number): void {
    chest.getChild('text_resh_num').text = `+${to - from}`;
    const count = () => ManageBasis.TweenEffect.playNum(from, to, chest.getChild('text_num'), countingMs, false);
    chest.getTransition('ani_resh1').play(Callback.of(this, count));
    timer.once(GAIN_FADE_MS + countingMs, this, () => chest.getTransition('ani_resh2').play());
  }

  private startAnimation(): void {
    this.isAnimating = true;
    this.view.setPage('c_num', Refresh.UNAVAILABLE);
    this.view.getChild('text_best').visible = false;
    this.view.setPage('c_area', Refresh.UNAVAILABLE);
  }

  private finishAnimation(): void {
    this.isAnimating = false;
    this.updateTreasure();
  }

  private openOrGo(): void {
    if (PalaceData.inst.TreasureState(KINGS_TREASURE) === TreasureStage.CLOSED && this.isKing)
      sendeOpenFactionKingTreasure();
    else goToTreasure();
  }
}

/**
 * The lowest treasure that can appear at the current level of the world. `worldlv` is the highest world level at which a
 * treasure can appear.
 */
function lowestOf(treasures: readonly Treasure[]): Treasure | undefined {
  return treasures
    .filter(({ lv, worldlv }) => lv === 1 && worldlv >= CharData.worldLv)
    .sort((a, b) => b.worldlv - a.worldlv)[0];
}

const refreshAt = (price: number): Refresh => (price > 0 ? Refresh.COSTS : Refresh.FREE);

function pageOf(stage: TreasureStage, now: number): TreasurePage {
  if (stage === TreasureStage.OVER) return TreasurePage.OVER;
  if (stage !== TreasureStage.CLOSED) return TreasurePage.ANNOUNCED_OR_OPEN;
  if (isPalaceTreasureNoOpen(now)) return TreasurePage.BARRED;
  const hasFreeRefresh = !priceOfNextSearch().count || !priceOfNextMove().count;
  return hasFreeRefresh ? TreasurePage.FREE_REFRESH : TreasurePage.PAID_REFRESHES;
}

const timeLeft = (end: number, now: number) => ComFunConfig.frameTime(Math.max(0, end - now));

/** Says when players can collect the treasure, or until when. */
function gatheringTime(treasure: BaseTreasureClass, now: number): string {
  return treasure.stage(now) === TreasureStage.ANNOUNCED
    ? TemplateReader.getLanguageById2(Text.GATHERING_OPENS_IN, timeLeft(treasure.NoticeTime, now))
    : TemplateReader.getLanguageById2(Text.GATHERING_ENDS_IN, timeLeft(treasure.EndTime, now));
}

/** The highest level that a king's treasure can have at the current level of the world. */
function highestTreasure(): number {
  const levels = TemplateReader.getTemplateArray(TemplateReader.HLMAPKINGDOMTREASURE)
    .filter(({ type, worldlv }) => type === KINGS_TREASURE && worldlv >= CharData.worldLv)
    .map(({ lv }) => lv);
  return Math.max(0, ...levels);
}
