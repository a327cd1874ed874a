import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { Tween } from '../../engine/Tween';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { ProfileFor } from '../../social/PlayerInfosData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CityData } from '../../worldmap/CityData';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import { NEWS_TEXTS, timeOfLogEntry } from '../courtNews';
import { PalaceLogic } from '../PalaceLogic';
import { KingGift } from '../giftRules';
import { Bubbles } from './Bubbles';
import { courtRows, isVacant, MINISTERS_ROW, type Place } from './hall';
import { logText } from './posts';
import { isShowRedDot_Minister } from '../palaceDots';

type Card = UiOf<'Palace/court_card'>;

const P = PanelManageIdx;
const E = GameEventType;
const HELP_TEXT = 9900233;
const RESPECTS_TEXT = 1106063;
const NEW_MESSAGES_TEXT = 1106101;
const ONLY_MINISTERS_TEXT = 1106096;
const NO_KING_TEXT = 601938;
const NOBODY_THERE_TEXT = 1106103;
const KINGS_ROW = 1;
const ROWS = ['com_player_show_null', 'com_king_show', 'com_player_show'];
/** Heights of the hall's rows in pixels: the empty space at the top, the king's row, and every row below. */
const ROW_HEIGHTS = [40, 300, 250] as const;
const INPUTS = [
  'lst_com',
  'btn_found_me',
  'btn_up',
  'btn_gift',
  'btn_worship',
  'btn_log',
  'btn_info',
  'btn_minister',
] as const;

/** What the player can do in the hall. The UI controller "c_state" shows the layout with this number. */
enum Role {
  VISITOR,
  KING,
  OFFICER,
}

/** The place whose holder a card shows. The card's UI controller "c_state" shows the layout with this number. */
enum CardPage {
  KING,
  CITY_OFFICER,
  MINISTER,
}

/** Speech bubble at the button for favours, in its UI controller "c_bubble". */
enum GiftBubble {
  NONE,
  NEW_MESSAGES = 2,
}
/** Last layout in the UI controller "c_type" of a row. All further rows use it too. */
const LAST_ROW_PAGE = 2;

/** The cards of a row, from left to right. Each kind of row has its own number of cards. */
function cardsOf(row: UiComponent): Card[] {
  const cards: Card[] = [];
  const nextCard = () => row.findChild(`com_playerhead${cards.length + 1}`) as Card | null;
  for (let card = nextCard(); card; card = nextCard()) cards.push(card);
  return cards;
}

const VACANT_ALPHA = 0.4;
const NEWS_MS_PER_PIXEL = 10;
/** Height of the hall's picture, as a multiple of the visible height. */
const HALL_HEIGHT_RATIO = 1.25;

const lastSeenAt = (key: string) => Number(GameLocalStorage.getItem(key));

/** Whether the player serves the king, at court or as a city officer, and so may write to him. */
const servesKing = () => MinisterLogic.inst.getOwnMinisterID() > 0 || !!CityData.inst.getMyOfficerInfo();

const hasKing = () => MinisterLogic.inst.getKingPlayerUid() > 0;

function ownRole(): Role {
  if (MinisterLogic.inst.isKing()) return Role.KING;
  return servesKing() ? Role.OFFICER : Role.VISITOR;
}

function cardPage({ cityId }: Place, isKing: boolean): CardPage {
  if (isKing) return CardPage.KING;
  return cityId ? CardPage.CITY_OFFICER : CardPage.MINISTER;
}

/** Whether the player has not yet paid his respects to the king today. The king himself never does. */
const canPayRespects = () => !MinisterLogic.inst.isKing() && !PalaceData.inst.IsFlag;

/** Only posts at court have a picture of their title; the url is empty for city officers. */
function titlePictureOf({ cityId, officerID }: Place): string {
  const titlePicture = cityId ? 0 : TemplateReader.getHeadFrameTemplateByMinisterID(officerID)?.id;
  return titlePicture ? ResConfig.getHeroFrameTitle(titlePicture) : '';
}

/** Top and height of a row of the hall in pixels. */
function rowPosition(row: number): { top: number; height: number } {
  const [emptySpace, kingsRow, otherRow] = ROW_HEIGHTS;
  return row > KINGS_ROW
    ? { top: emptySpace + kingsRow + (row - MINISTERS_ROW) * otherRow, height: otherRow }
    : { top: emptySpace, height: kingsRow };
}

/** Whether any part of a row is in the visible part of the hall, from `viewTop` to `viewBottom`. */
function isRowInView(row: number, viewTop: number, viewBottom: number): boolean {
  const { top, height } = rowPosition(row);
  return top < viewBottom && top + height > viewTop;
}

/** Whether an officer has written to the king since the king last opened the list of messages. */
function hasNewMessages(): boolean {
  const listSeenAt = lastSeenAt(SysGameConfig.GAME_STORAGE_PALACE_VISIT_LIST_TIME);
  const isOfficer = (uid: number) =>
    !!MinisterLogic.inst.getMinisterDataByPlayerUID(uid) || !!CityData.inst.getOfficerInfo(uid);
  return Object.values(PalaceData.inst.GraceData.mapGraceData).some(
    ({ begTime, playerUid }) => begTime > listSeenAt && isOfficer(playerUid),
  );
}

/** The hall of the court. Officers write to the king, all players pay their respects, and the king grants favours. */
export class PalaceVisit extends QF_Dialog<'Palace/CityOfficerMain'> {
  private rows: Place[][] = [];
  private ownRow = -1;
  private readonly speechBubbles = new Bubbles();
  private newsLines: string[] = [];
  private newsIndex = 0;
  private isWalking = false;

  constructor() {
    super('Palace/CityOfficerMain');
    const { view } = this;
    const list = view.getChild('lst_com');
    list.itemProvider = (index) => `ui://Palace/${ROWS[Math.min(index, 2)]}`;
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    list.scrollPane?.on('scroll', this, this.followScroll);
    view.getChild('btn_found_me').onClick(this, () => list.scrollToView(Math.max(this.ownRow - 1, 0), true, true));
    view.getChild('btn_up').onClick(this, () => list.scrollToView(0, true, true));
    view.getChild('btn_gift').onClick(this, () => openPanel(P.PALACE_VISIT_INPUT_LIST));
    view.getChild('btn_worship').onClick(this, () => {
      if (!servesKing()) prompt(ONLY_MINISTERS_TEXT);
      else if (!hasKing()) prompt(NO_KING_TEXT);
      else openPanel(P.PALACE_VISIT_INPUT);
    });
    view.getChild('btn_log').onClick(this, () => openPanel(P.PALACE_KING_LOG));
    view.getChild('btn_info').onClick(this, () => openPanel(P.PALACE_VISIT_COMMAND));
    view.getChild('btn_minister').onClick(this, () => openPanel(P.COMMON_MINISTER));
  }

  /** Shows the hall. On the first visit of a day, the view moves slowly up to the throne. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.speechBubbles.clear();
    this.newsIndex = 0;
    this.update();
    this.everySecond();
    this.walkToThrone();
    for (const type of [E.PALACE_VISIT_UPDATE, E.MINISTER_LOGIC_UPDATE])
      GameEventManager.on(type, this, () => this.update());
    GameEventManager.onMsg(Proto.API.ProtoMinister_MinisterWorshipReq, this, () => this.update());
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.everySecond);
    GameEventManager.on(E.PALACE_VISIT_COMMAND_UPDATE, this, this.drawButtons);
    GameEventManager.on(E.PALACE_VISIT_LIST_UPDATE, this, this.drawButtons);
    return true;
  }

  override onHide(): void {
    super.onHide();
    Tween.clearAll(this.walkPosition);
    this.enableInput(true);
    const text = this.view.getChild('txet_info').getChild('title');
    Tween.clearAll(text);
    text.text = '';
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(HELP_TEXT, this.m_btnHelp);
  }

  private readonly walkPosition = { y: 0 };

  /** Disables all input while `walkToThrone` scrolls through the hall, and enables it again afterwards. */
  private enableInput(isEnabled: boolean): void {
    this.isWalking = !isEnabled;
    for (const name of INPUTS) this.view.getChild(name).touchable = isEnabled;
    if (this.btnClos) this.btnClos.touchable = isEnabled;
  }

  /** Shows the throne. On the first visit of a day, scrolls there slowly from the last row. */
  private walkToThrone(): void {
    const list = this.view.getChild('lst_com');
    list.scrollToView(0);
    const { GAME_STORAGE_PALACE_VISIT_TWEEN: lastWalkKey } = SysGameConfig;
    const hasWalkedToday = TimeUtil.isToday(lastSeenAt(lastWalkKey));
    const canScroll = list.scrollPane!.maxY > 0;
    if (hasWalkedToday || !canScroll) return;
    GameLocalStorage.setItem(lastWalkKey, Math.floor(CharData.time));
    this.enableInput(false);
    list.scrollToView(this.rows.length - 1);
    this.scrollUpSlowly(() => {
      this.enableInput(true);
      list.refreshVirtualList();
    });
  }

  private scrollUpSlowly(onEnd: () => void): void {
    const pane = this.view.getChild('lst_com').scrollPane!;
    this.walkPosition.y = pane.posY;
    const end = Callback.of(null, onEnd);
    const tween = Tween.to(this.walkPosition, { y: 0 }, 1000 * numberSetting(Setting.COURT_WALK), Ease.sineIn, end);
    tween.onUpdate = () => (pane.posY = this.walkPosition.y);
  }

  /** Shows all people in the hall, the favours that the king has left today, and his latest favours. */
  private update(): void {
    const { view } = this;
    view.setPage('c_state', ownRole());
    this.rows = courtRows();
    this.ownRow = this.rows.findIndex((row) => row.some(({ playerUid }) => playerUid === CharData.playerUid));
    this.speechBubbles.update(this.rows, CharData.time);
    const list = view.getChild('lst_com');
    list.numItems = this.rows.length;
    view.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.FAVOURS_LEFT,
      PalaceData.inst.GraceData.getSurplusGraceValue(),
    );
    this.followScroll();
    this.drawButtons();
    this.updateNews();
  }

  private updateNews(): void {
    this.newsLines = PalaceData.inst.jobDesc
      .filter((line) => line.startsWith(`${NEWS_TEXTS.FAVOURED}:`))
      .slice(0, numberSetting(Setting.COURT_NEWS));
    const hasNews = this.newsLines.length > 0;
    this.view.setPage('c_info', hasNews);
    this.showNextNews();
  }

  /** Updates the speech bubbles, and reminds the player of his daily message to the king. */
  private everySecond(): void {
    this.speechBubbles.update(this.rows, CharData.time);
    this.view.getChild('lst_com').refreshVirtualList();
    const lastMessageAt = PalaceData.inst.GraceData.mapGraceData[CharData.playerUid]?.begTime;
    const hasWrittenToday = !!lastMessageAt && !CharData.isDayReset(lastMessageAt / 1000);
    this.view.getChild('btn_worship').setPage('ani', servesKing() && hasKing() && !hasWrittenToday);
  }

  /**
   * Moves the background with the list, and shows the buttons that lead to the throne and to the player's own place
   * while these are out of sight.
   */
  private followScroll(): void {
    const { view, ownRow } = this;
    const { posY, percY, viewHeight } = view.getChild('lst_com').scrollPane!;
    this.moveBackground(percY);
    view.getChild('btn_up').alpha = posY > 0 ? 1 : 0;
    const hasOwnPlace = ownRow >= KINGS_ROW;
    const isOwnPlaceInView = hasOwnPlace && isRowInView(ownRow, posY, posY + viewHeight);
    // Players without a place always see this button, which leads them to the throne.
    view.getChild('btn_found_me').alpha = isOwnPlaceInView ? 0 : 1;
  }

  /** The hall's picture is higher than the window. `scrolledShare` is 0 at the throne and 1 at the last row. */
  private moveBackground(scrolledShare: number): void {
    const { m_bg: room, m_bgdialog: frame } = this;
    if (!room || !frame) return;
    room.height = HALL_HEIGHT_RATIO * frame.height;
    room.y = (frame.height - room.height) * scrolledShare;
  }

  /** Highlights the buttons that lead to something new: log entries, vacant posts, favours left or messages. */
  private drawButtons(): void {
    const { view } = this;
    const { jobDesc: log, GraceData } = PalaceData.inst;
    const logSeenAt = lastSeenAt(SysGameConfig.GAME_STORAGE_PALACE_COMMAND_VIEW_TIME);
    const hasNewEntries = log.length > 0 && timeOfLogEntry(log[0]) > logSeenAt;
    view.getChild('btn_info').setPage('ani', hasNewEntries);
    view.getChild('btn_minister').setPage('ani', isShowRedDot_Minister());
    const favoursButton = view.getChild('btn_gift');
    const hasFavoursLeft = GraceData.getSurplusGraceValue() > 0;
    favoursButton.setPage('ani', hasFavoursLeft);
    favoursButton.setPage('c_bubble', hasNewMessages() ? GiftBubble.NEW_MESSAGES : GiftBubble.NONE);
    favoursButton.getChild('text_info').text = TemplateReader.getLanguageById(NEW_MESSAGES_TEXT);
  }

  /** Shows the people of a row, and hides the cards that are left over. */
  private drawRow(index: number, row: UiComponent): void {
    const rowBelowKing = index - MINISTERS_ROW;
    if (rowBelowKing >= 0) row.setPage('c_type', Math.min(rowBelowKing, LAST_ROW_PAGE));
    const places = this.rows[index];
    cardsOf(row).forEach((card, position) => {
      card.visible = position < places.length;
      if (card.visible) this.drawCard(card, places[position], index, position);
    });
  }

  /** Shows a person with his title, portrait and speech bubble. The king's card also counts his respects. */
  private drawCard(card: Card, place: Place, row: number, position: number): void {
    const isKing = row === KINGS_ROW;
    const { inst } = PalaceData;
    card.setPage('c_state', cardPage(place, isKing));
    card.getChild('text_cityofficer').text = place.officerName ?? '';
    card.getChild('lod_icon').url = place.officerIcon ?? '';
    card.setPage('c_player', place.isNpc);
    card.setPage('c_me', place.playerUid === CharData.playerUid);
    card.setPage('c_mobai', isKing && canPayRespects());
    card.getChild('lod_head').url = titlePictureOf(place);
    card.getChild('text_name').text = place.playerName;
    card.getChild('text_num').text = isKing
      ? TemplateReader.getLanguageById2(RESPECTS_TEXT, inst.GraceData.respectTimes)
      : '';
    const speech = this.isWalking ? '' : this.speechBubbles.textOf(row, position, CharData.time);
    card.getChild('text').text = speech;
    card.setPage('c_bubble', !!speech);
    this.drawPortrait(card, place);
  }

  /** Shows the portrait, which opens the person's profile, and the button that pays respects to the king. */
  private drawPortrait(card: Card, place: Place): void {
    const head = card.getChild('com_playerhead');
    const respect = card.getChild('btn_mobai');
    PlayerHeadFrameLogic.showHeadOf(head, place.playerHeadStr);
    head.grayed = isVacant(place);
    head.alpha = isVacant(place) ? VACANT_ALPHA : 1;
    head.offAll(this);
    respect.offAll(this);
    head.onClick(this, () => {
      if (place.isNpc) prompt(NOBODY_THERE_TEXT);
      else openPanel(P.COMMON_PLAYER_INFORMATION, { uid: place.playerUid, selectChange: ProfileFor.PALACE });
    });
    respect.onClick(this, () => {
      if (hasKing()) PalaceLogic.sendCityPosKingGift(KingGift.RESPECT);
      else prompt(NO_KING_TEXT);
    });
  }

  /** Scrolls texts about the king's latest favours above the hall, one after the other. */
  private showNextNews(): void {
    const strip = this.view.getChild('txet_info');
    const text = strip.getChild('title');
    const isScrolling = !!text.text;
    if (isScrolling || !this.newsLines.length) return;
    this.newsIndex %= this.newsLines.length;
    text.text = logText(this.newsLines[this.newsIndex]);
    text.x = strip.width;
    const next = Callback.of(null, () => {
      text.text = '';
      this.newsIndex++;
      this.showNextNews();
    });
    Tween.to(text, { x: -text.width }, NEWS_MS_PER_PIXEL * strip.width, Ease.linear, next);
  }
}
