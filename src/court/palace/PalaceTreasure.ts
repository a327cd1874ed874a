import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ComFunConfig } from '../../core/ComFunConfig';
import { MINUTE } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { itemName } from '../../core/names';
import { nextPrice } from '../../core/nextPrice';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { showMap } from '../../core/showMap';
import { type SettingId, Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { KINGS_TREASURE, TreasureStage } from '../BaseTreasureClass';
import { MinisterLogic } from '../MinisterLogic';
import { kingsLegion, PalaceData } from '../PalaceData';
import { PalaceLogic } from '../PalaceLogic';
import { readRange, treasurePlace } from '../treasurePlace';
import type { PalaceVisitData } from './records';
import { OpenOnReply } from './OpenOnReply';
import { MessageBoxKind } from '../../core/MessageBoxKind';

type Treasure = RowOf<typeof TemplateReader.HLMAPKINGDOMTREASURE>;
type Chest = UiOf<'Palace/treasure_chest'>;

const { API } = Proto;
const KING_OF_TEXT = 802054;
const FREE_NOW_TEXT = 802069;
const STARTS_AFTER_TEXT = 802068;
const OPEN_WITHIN_TEXT = 802082;
const UNKNOWN_TEXT = 802070;
const NO_DISTANCE_TEXT = 802080;
const OTHER_SERVER_TEXT = 601879;
const NOT_BETTER_TEXT = 802072;
const BETTER_TEXT = 802073;
const NEW_PLACE_TEXT = 802074;
const ASK_BETTER_TEXT = 802078;
const ASK_PLACE_TEXT = 802079;
const COUNT_SECONDS = 915060;
/** Milliseconds in which the text with the number of additional chests fades in, and later fades out. */
const GAIN_FADE_MS = 300;
const UNKNOWN_COUNT = '???';

/**
 * Whether the next search for better chests, or the next move of the treasure, is free. The UI controllers "c_num"
 * (search) and "c_area" (move) show the layout with this number.
 */
enum Refresh {
  FREE,
  COSTS,
  UNAVAILABLE,
}

/** State of the king's treasure. The UI controller "c_state" shows the layout with this number. */
enum State {
  /** The king can open the treasure, and has a free search or move left. */
  FREE_REFRESH,
  PAID_REFRESHES,
  ANNOUNCED_OR_OPEN,
  OVER,
  /** The king cannot open his treasure until the world boss and its treasure are gone from the field map. */
  BARRED,
  NO_KING,
}

/** Price of the next search or move, after `step` previous ones. */
function priceOf(setting: SettingId, step: number): { text: string; item: number; count: number } {
  const text = nextPrice(splitList(TemplateReader.getGameConfig(setting)), step) ?? '';
  const [, item, count] = text.split(':').map(Number);
  return { text, item, count };
}

/** The king's treasure on the field map: the king prepares and opens it; all players see where it is. */
export class PalaceTreasure extends QF_Dialog<'Palace/com_treasure'> {
  private readonly panelOpener = new OpenOnReply(P.PALACE_TREASURE);
  private chests: { element: number; count: number | string }[] = [];
  private current: Treasure | undefined;
  private mapRow: Treasure | undefined;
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
    view.getChild('btn_refresh1').onClick(this, () => this.refresh(true));
    view.getChild('btn_refresh2').onClick(this, () => this.refresh(false));
    view.getTransition('ani_resh_area').setHook('true', Callback.of(this, this.finishAnimation, [], false));
    for (const name of ['btn_open', 'btn_go'] as const) view.getChild(name).onClick(this, this.openOrGo);
    view.getChild('btn_other').onClick(this, () => {
      if (PalaceData.inst.getTreasureInfo(KINGS_TREASURE)) this.go();
    });
    view.getChild('btn_log').onClick(this, () => openPanel(P.PALACE_TREASURE_LOG));
    view.getChild('btn_search').onClick(this, () =>
      openPanel(P.PALACE_TREASURE_SMALLMAP, {
        AllArea: this.mapRow?.area ?? '',
        CurrArea: this.own?.AreaPos ?? '',
      }),
    );
  }

  private get own() {
    return PalaceData.inst.TreasureInfoMap.get(KINGS_TREASURE);
  }

  private get isKing(): boolean {
    return MinisterLogic.inst.isKing();
  }

  override onDisplay(record: PalaceVisitData): boolean {
    const info = API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq;
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(info, () => PalaceLogic.sendGetFactionKingTreasureInfo());
      return false;
    }
    super.onDisplay(record);
    const { view } = this;
    this.isAnimating = false;
    this.updateTreasure();
    for (const type of [E.PALACE_TREASURE_UPDATA, E.PALACE_TREASURE_DELETE])
      GameEventManager.on(type, this, () => this.updateTreasure());
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
    const on = API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq;
    GameEventManager.onMsg(on, this, this.showSearchResult);
    const moved = API.ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq;
    GameEventManager.onMsg(moved, this, () => {
      prompt(NEW_PLACE_TEXT);
      this.startAnimation();
      view.getTransition('ani_resh_area').play();
    });
    for (const code of [
      info,
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      API.ProtoFaction_FactionGetFactionSimpleInfoReq,
    ])
      GameEventManager.onMsg(code, this, () => this.updateTreasure());
    return true;
  }

  protected override onNewDay(): void {
    PalaceLogic.sendGetFactionKingTreasureInfo();
  }

  override onHide(): void {
    super.onHide();
    this.view.getTransition('ani_resh_area').stop();
    this.isAnimating = false;
  }

  private updateTreasure(): void {
    if (this.isAnimating) return;
    const { view } = this;
    const legion = kingsLegion();
    if (legion)
      view.getChild('text_desc').text = TemplateReader.getLanguageById2(
        KING_OF_TEXT,
        PalaceData.inst.TSeasor,
        ComFunConfig.getFormatName(legion.strIconName, legion.leaderName.replace(/^.*\]/, '')),
      );
    view.setPage('c_power', legion && this.isKing ? 0 : 1);
    const rows = TemplateReader.getTemplateArray(TemplateReader.HLMAPKINGDOMTREASURE).filter(
      ({ type }) => type === KINGS_TREASURE,
    );
    this.current = rows.find(({ id }) => id === this.own?.treasureId);
    const fitting = rows.filter(({ lv, worldlv }) => lv === 1 && worldlv >= CharData.worldLv);
    this.mapRow = [...fitting].sort((a, b) => b.worldlv - a.worldlv)[0];
    this.chests = this.current
      ? readRange(this.current)
      : readRange(this.mapRow).map(({ element }) => ({ element, count: UNKNOWN_COUNT }));
    view.getChild('lst_item').numItems = this.chests.length;
    view.getChild('text_name').text = this.mapRow?.desc ?? '';
    this.showTimes();
    this.showArea();
  }

  private drawChest(index: number, chest: Chest): void {
    const { element, count } = this.chests[index];
    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element);
    chest.setPage('c_lv', (row?.lv ?? 1) - 1);
    chest.getChild('text_num').text = String(count);
    chest.getChild('text_resh_num').alpha = 0;
    chest.offAll(this);
    chest.onClick(this, () =>
      openPanel(P.PALACE_TREASURE_TIPE, { areaName: this.areaName, elementId: this.chests[index].element }),
    );
  }

  private showArea(): void {
    const { view } = this;
    const place = this.own?.AreaPos;
    const { area, distance } = place
      ? treasurePlace(place)
      : { area: undefined, distance: TemplateReader.getLanguageById(NO_DISTANCE_TEXT) };
    this.areaName = place ? (area?.name ?? '') : TemplateReader.getLanguageById(UNKNOWN_TEXT);
    view.getChild('text_city').text = this.areaName;
    view.getChild('lod_city').url = area ? ResConfig.getResouResTe(area.pic) : 'ui://Palace/gs2';
    view.getChild('text_distance').text = distance;
  }

  private showTimes(): void {
    if (this.isAnimating) return;
    const now = CharData.time;
    if (kingsLegion()) this.showOwnTreasure(now);
    else this.view.setPage('c_state', State.NO_KING);
    this.showOthers(now);
  }

  private showOwnTreasure(now: number): void {
    const { inst } = PalaceData;
    const search = priceOf(Setting.TREASURE_SEARCHES, inst.TQualityRefreshNum);
    const move = priceOf(Setting.TREASURE_MOVES, inst.TAreaRefreshNum);
    this.drawPrice('com_cost1', search);
    this.drawPrice('com_cost2', move);
    const stage = inst.TreasureState(KINGS_TREASURE, now);
    const state = stateOf(stage, now, search.count && move.count ? State.PAID_REFRESHES : State.FREE_REFRESH);
    this.drawButtons(stage, state, search.count, move.count);
    this.drawTimes(stage, state, now);
  }

  private drawPrice(name: 'com_cost1' | 'com_cost2', { item, count }: { item: number; count: number }): void {
    const label = this.view.getChild(name);
    label.getChild('icon').url = ResConfig.getUItemIconUrl(item);
    label.getChild('title').text = String(count);
  }

  private drawButtons(stage: TreasureStage, state: State, searchPrice: number, movePrice: number): void {
    const { view } = this;
    const isClosed = stage === TreasureStage.CLOSED;
    const isBest = !!this.current && this.current.lv >= highestTreasure();
    const search = !isClosed || isBest ? Refresh.UNAVAILABLE : searchPrice > 0 ? Refresh.COSTS : Refresh.FREE;
    const move = !isClosed ? Refresh.UNAVAILABLE : movePrice > 0 ? Refresh.COSTS : Refresh.FREE;
    view.setPage('c_num', search);
    view.getChild('text_best').visible = isBest;
    view.setPage('c_area', move);
    view.setPage('c_state', state);
    view.getChild('btn_refresh1').setPage('c_ani', search === Refresh.UNAVAILABLE ? 0 : 1);
    view.getChild('btn_refresh2').setPage('c_ani', move === Refresh.FREE);
    // The button that leads to the treasure is hidden from the king until he has opened the treasure.
    view.getChild('btn_go').visible = !isClosed || !this.isKing;
    view.getChild('ani_open').visible = search === Refresh.UNAVAILABLE && isClosed && this.isKing;
  }

  private drawTimes(stage: TreasureStage, state: State, now: number): void {
    const { view, own } = this;
    const timeUntil = (end: number) => ComFunConfig.frameTime(Math.max(0, end - now));
    if (own)
      view.getChild('text_limited').text = TemplateReader.getLanguageById2(OPEN_WITHIN_TEXT, timeUntil(own.LimitTime));
    const minutes = numberSetting(Setting.TREASURE_NOTICE) / MINUTE;
    const text = view.getChild('text_time');
    if (state === State.FREE_REFRESH) text.text = TemplateReader.getLanguageById2(FREE_NOW_TEXT, minutes);
    else if (state === State.PAID_REFRESHES) text.text = TemplateReader.getLanguageById2(STARTS_AFTER_TEXT, minutes);
    else if (state === State.ANNOUNCED_OR_OPEN && own) {
      const isAnnounced = stage === TreasureStage.ANNOUNCED;
      text.text = TemplateReader.getLanguageById2(
        isAnnounced ? Text.GATHERING_OPENS_IN : Text.GATHERING_ENDS_IN,
        timeUntil(isAnnounced ? own.NoticeTime : own.EndTime),
      );
      view.getChild('text_nopower_time').text = text.text;
    }
  }

  /**
   * Shows the treasure of another server, which can be on the field map during a season (a contest of four servers).
   */
  private showOthers(now: number): void {
    const other = CrossServerLogic.inst.isCrossService() ? PalaceData.inst.getTreasureInfo(KINGS_TREASURE, now) : null;
    const isShown = !!other && other.ServerId !== CrossServerLogic.inst.getOwnServiceID();
    const { view } = this;
    view.getChild('btn_other').visible = view.getChild('text_other_time').visible = isShown;
    if (!isShown) return;
    const name = `[${CrossServerLogic.inst.getServiceName(other.ServerId)}]`;
    view.getChild('btn_other').title = TemplateReader.getLanguageById2(OTHER_SERVER_TEXT, name);
    view.getChild('text_other_time').text = ComFunConfig.frameTime(Math.max(0, other.EndTime - now));
  }

  /** Searches for better chests (`isQuality`), or moves the treasure to another place. */
  private refresh(isQuality: boolean): void {
    const { inst } = PalaceData;
    const price = () =>
      isQuality
        ? priceOf(Setting.TREASURE_SEARCHES, inst.TQualityRefreshNum)
        : priceOf(Setting.TREASURE_MOVES, inst.TAreaRefreshNum);
    const { item, count } = price();
    const send = isQuality ? PalaceLogic.sendRefreshTreasureQuality : PalaceLogic.sendeRefreshTreasureArea;
    if (item !== GameDataConfig.RESOURCE_ID_GOLD || !count) {
      send();
      return;
    }
    if (CharData.isShortOfGold(count)) return;
    const name = itemName(item);
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: isQuality ? MessageBoxID.PANEL_TREASURE_CONS1 : MessageBoxID.PANEL_TREASURE_CONS2,
      price: count,
      about: () => price().count,
      content: TemplateReader.getLanguageById2(isQuality ? ASK_BETTER_TEXT : ASK_PLACE_TEXT, `${count} ${name}`),
      okHandler: Callback.of(null, send),
    });
  }

  private showSearchResult({
    treasureId,
  }: Reply<'ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq'>): void {
    if (this.current && this.current.id >= treasureId) {
      prompt(NOT_BETTER_TEXT);
      this.showTimes();
      return;
    }
    prompt(BETTER_TEXT);
    const next = readRange(TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, treasureId));
    this.startAnimation();
    const duration = 1000 * numberSetting(COUNT_SECONDS);
    const list = this.view.getChild('lst_item');
    next.forEach(({ count }, index) => {
      const chest = list.getChildAt(index) as Chest | null;
      const before = Number(this.chests[index]?.count) || 0;
      if (!chest || count === before) return;
      chest.getChild('text_resh_num').text = `+${count - before}`;
      const roll = () => ManageBasis.TweenEffect.playNum(before, count, chest.getChild('text_num'), duration, false);
      chest.getTransition('ani_resh1').play(Callback.of(this, roll));
      timer.once(GAIN_FADE_MS + duration, this, () => chest.getTransition('ani_resh2').play());
    });
    timer.once(2 * GAIN_FADE_MS + duration, this, this.finishAnimation);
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
      PalaceLogic.sendeOpenFactionKingTreasure();
    else this.go();
  }

  private go(): void {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RMAP)) return;
    // A treasure that has not been opened is not on the map yet.
    if (PalaceData.inst.getTreasureInfo(KINGS_TREASURE)) {
      const { ResouMapLogic } = ManageBasis.classes;
      ResouMapLogic.SpecialResJumpID = String(KINGS_TREASURE);
      // The field map requests the treasure's place only when it opens. If it is open already, request the place here.
      if (ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
    }
    showMap(SceneType.RMAP);
  }
}

/**
 * State that the window shows for a stage of the treasure. `canOpen` is the state to show while the king can open it.
 */
function stateOf(stage: TreasureStage, now: number, canOpen: State): State {
  if (stage === TreasureStage.OVER) return State.OVER;
  if (stage !== TreasureStage.CLOSED) return State.ANNOUNCED_OR_OPEN;
  return PalaceData.inst.isPalaceTreasureNoOpen(now) ? State.BARRED : canOpen;
}

/** The highest level that a king's treasure can have at the current level of the world. */
function highestTreasure(): number {
  const levels = TemplateReader.getTemplateArray(TemplateReader.HLMAPKINGDOMTREASURE)
    .filter(({ type, worldlv }) => type === KINGS_TREASURE && worldlv >= CharData.worldLv)
    .map(({ lv }) => lv);
  return Math.max(0, ...levels);
}
