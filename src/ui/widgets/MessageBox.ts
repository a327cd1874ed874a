import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { clamp } from '../../engine/clamp';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_Window } from '../framework/QF_Window';
import { showCost } from './costLine';
import {
  ACCEPTED_TODAY_KEY,
  acceptedPrices,
  hideQuestion,
  isHidden,
  isSuppressed,
  saveChoice,
  similarQuestions,
} from './hiddenQuestions';
import { type MessageBoxData, APPLIES_ALSO_ON_CANCEL } from './MessageBoxData';
import type { MessageBoxMap } from './MessageBoxMap';

type Action = 'ok' | 'cancel' | 'close';
type Box = MessageBoxMap['com'];

const SHARED_CHOICE_IDS = 100153;
const NOT_TODAY_TEXT = 601376;
const NUMBER_LEFT_TEXT = 1009021;
const TIME_LEFT_TEXT = 501064;
const FADE_IN_MS = 120;
const COUNTDOWN_INTERVAL_MS = 400;
/** Font size of the message, and the smallest one for a message that does not fit on the screen. */
const FONT_SIZE = 20;
const MIN_FONT_SIZE = 10;
/**
 * Values of `reason` for server notices about the playing time. They decide what `leftTime` shows: a time of 0, the
 * remaining time, or a text with a number.
 */
const NOTICE_WITHOUT_TIME = 3;
const NOTICES_WITH_TIME: readonly number[] = [1, 2];
const NOTICE_WITH_NUMBER = 4;

/**
 * Shows all message boxes. A box with a higher priority covers the others. Among boxes with equal priority, the newest
 * is in front. `BoxShowMap` has the open boxes by key.
 *
 * `onDisplay` is called for each message, and opens a box for it (`craeteMessageBoxObj`). It opens none if the player
 * does not want to be asked the question again (`hiddenQuestions.ts`), or if the question has a box already. A button
 * calls `playHideAnimation`, which runs the action of the button and removes the box (`removeMessageBox`). The panel
 * itself closes after the last box.
 */
export class MessageBox extends QF_Window {
  static readonly AllPopupHideID = acceptedPrices;
  static readonly LocalHideID = similarQuestions;
  static readonly NO_MORE_REMINDERS_TODAY: string = ACCEPTED_TODAY_KEY;
  private static inst: MessageBox | null = null;

  readonly BoxShowMap = new Map<number, MessageBoxMap>();
  BoxShowNum = 0;
  private readonly MessageComArr: Omit<MessageBoxMap, 'data' | 'askerPanelId'>[] = [];

  constructor() {
    super();
    MessageBox.inst = this;
    for (const id of ComFunConfig.StringToArray(TemplateReader.getGameConfig(SHARED_CHOICE_IDS)))
      MessageBox.LocalHideID.add(Number(id));
    // These listeners belong to the class, because boxes can stay in memory while the panel is hidden.
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, MessageBox, () => this.clearPanelMessageBox());
    GameEventManager.on(GameEventType.PANEL_IS_OVER, MessageBox, (askers: number[]) => this.closeQuestions(askers));
  }

  /** Whether the player has chosen not to be asked this question again, at this price or a higher one. */
  static IsPopupHide(id: number, price = 0): boolean {
    return isHidden(id, price);
  }

  /** Does not ask this question again until the connection ends, unless the price is higher. */
  static hidePopup(id: number, price: number): void {
    hideQuestion(id, price);
  }

  static IsShowByPopupID(id: number): boolean {
    return !!MessageBox.inst && [...MessageBox.inst.BoxShowMap.values()].some((box) => box.data.popupID === id);
  }

  static clearAllMessageBox(): void {
    const { inst } = MessageBox;
    for (const key of [...(inst?.BoxShowMap.keys() ?? [])]) inst!.removeMessageBox(key);
  }

  /** Removes an open question whose answer would no longer have an effect. */
  static remove(popupID: MessageBoxID): void {
    for (const [key, { data }] of MessageBox.inst?.BoxShowMap ?? [])
      if (data.popupID === popupID) MessageBox.inst!.removeMessageBox(key);
  }

  static clearData(): void {
    MessageBox.AllPopupHideID.clear();
  }

  /** Whether the box says that the connection is lost. Such a box must cover all other panels. */
  static getParentIDByData(record: ComPublicData | null): boolean {
    return (record as MessageBoxData | null)?.popupID === MessageBoxID.COM_GAMESOCKET_ERROR;
  }

  /** Adds a box for a message to the open ones, unless the message needs none. */
  override onDisplay(record: MessageBoxData): boolean {
    // The panel returns with its boxes, for example after a notice.
    if (record.isBack()) return this.showExistingBoxes();
    // The player does not want to be asked this again.
    if (isSuppressed(record)) {
      confirmSilently(record);
      return this.showExistingBoxes();
    }
    // Most messages have no id: they always get a new box.
    const boxOfQuestion = record.popupID
      ? [...this.BoxShowMap.values()].find(({ data }) => data.popupID === record.popupID)
      : undefined;
    if (boxOfQuestion) {
      // The question closes together with the window from which it was asked last.
      boxOfQuestion.askerPanelId = ManageBasis.PanelManage.frontWindow;
      // The box gets the new text, price and actions.
      this.setBoxShowInfo(boxOfQuestion.com, boxOfQuestion.mask, record);
      // Some messages show a time. A countdown continues by itself.
      if (!isCountDown(record)) this.SpecialTreatment(record, boxOfQuestion.com);
      boxOfQuestion.data.takeQuestion(record);
      return this.showExistingBoxes();
    }
    const newKey = this.BoxShowNum++;
    this.craeteMessageBoxObj(record, newKey);
    return super.onDisplay(record);
  }

  /** Returns false if there are no boxes, so that the panel does not open. */
  private showExistingBoxes(): boolean {
    return this.BoxShowMap.size > 0 && super.onDisplay(this.m_PanelData);
  }

  protected override belongingsChanged(): void {
    for (const { com, data } of this.BoxShowMap.values()) if (data.cost) showCost(com.getChild('com_icon'), data.cost);
  }

  /** Removes the boxes after all windows were closed, because their questions no longer make sense. */
  override closedWithAll(): void {
    if (!this.ForcedState) MessageBox.clearAllMessageBox();
  }

  /** Keeps the boxes in the middle of the stage, and their masks as large as the stage. */
  override resize(): void {
    // The base constructor calls `resize` before `BoxShowMap` is initialised.
    if (!this.BoxShowMap) return;
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    for (const { com, mask } of this.BoxShowMap.values()) {
      com.setXY(stage.width / 2, stage.height / 2);
      com.setScale(scale, scale);
      mask.setSize(stage.width, stage.height);
    }
  }

  /** Shows `record` in a box of its own. The box closes by itself as soon as its question is outdated. */
  craeteMessageBoxObj(record: MessageBoxData, key: number): void {
    const { base, com, mask } = this.MessageComArr.shift() ?? makeBox();
    this.BoxShowMap.set(key, { base, com, mask, data: record, askerPanelId: ManageBasis.PanelManage.frontWindow });
    base.name = 'base';
    this.addChild(base);
    base.sortingOrder = record.priority;
    com.alpha = 0.6;
    Tween.to(com, { alpha: 1 }, FADE_IN_MS);
    for (const [button, action] of [
      [com.getChild('com_window').getChild('btn_close'), 'close'],
      [com.getChild('butn_cancel_ltx'), 'cancel'],
      [com.getChild('butn_ok_ltx'), 'ok'],
    ] as const) {
      // Boxes are reused: remove the listener with the previous key.
      button.offAll(this);
      button.onClick(this, this.onClickFun, [action, key]);
    }

    // For some messages, a tap on the dark layer behind the box closes the box.
    mask.alpha = record.maskAlpha;
    mask.visible = record.IsShowMask;
    mask.offAll(this);
    if (record.IsMaskClick) mask.onClick(this, this.onClickFun, ['close', key]);

    this.setBoxShowInfo(com, mask, record);
    const hasTime = !!record.reason;
    if (hasTime) this.SpecialTreatment(record, com);
    timer.frameLoop(1, com, () => record.isOutdated && this.removeMessageBox(key));
  }

  /** Shows the texts, the buttons and the cost of a message in its box. */
  setBoxShowInfo(com: Box, mask: UiComponent, record: MessageBoxData): void {
    const isHideableToday = record.state === MessageBoxKind.QUESTION_HIDEABLE_TODAY;
    const check = com.getChild('butn_check');
    check.selected = record.checkSelected;
    com.getChild('leftTime').visible = false;
    // Each kind has a page with its buttons. Both kinds with a checkbox share a page.
    com.setPage('Show', isHideableToday ? MessageBoxKind.HIDEABLE_QUESTION : record.state);
    com.setPage('c_item', !!record.cost);
    if (record.cost) showCost(com.getChild('com_icon'), record.cost);
    showTexts(com, record);
    fitToText(com);
    com.getChild('butn_cancel_ltx').title = record.leftBtn;
    com.getChild('butn_ok_ltx').title = record.rightBtn;
    check.title =
      record.noLongerStr || TemplateReader.getLanguageById(isHideableToday ? NOT_TODAY_TEXT : Text.DO_NOT_REMIND);
    com.getChild('com_window').getChild('btn_close').visible = !record.cantClose;
    if (record.cantClose) {
      // Only the buttons close the box: not a tap on its mask, and not the closing of all panels.
      this.ForcedState = true;
      mask.offAll(this);
    }
  }

  /**
   * Shows a time in the box: a countdown until the next declaration of war, for example, or the time in a notice about
   * the playing time, which does not count down.
   */
  SpecialTreatment(record: MessageBoxData, com: Box): void {
    if (isCountDown(record)) {
      this.showTimeLeft(record, com);
      timer.loop(COUNTDOWN_INTERVAL_MS, com, () => this.countDown(record, com));
      return;
    }
    const time = timeInNotice(record);
    if (time === null) return;
    const timeField = com.getChild('leftTime');
    timeField.visible = true;
    timeField.text = time;
  }

  onClickFun(action: Action, key: number): void {
    this.playHideAnimation(action, key);
  }

  /**
   * Runs the action of a button, then removes the box. The action may open further boxes, so the panel must not close
   * before.
   */
  playHideAnimation(action: Action, key: number): void {
    const data = this.BoxShowMap.get(key)?.data;
    if (!data) return;
    if (!data.isOutdated) {
      const savesChoice = action === 'ok' || data.noLongerType === APPLIES_ALSO_ON_CANCEL;
      if (savesChoice) this.onButnCheck(key);
      const handler = takeHandler(data, action);
      const wantsCheckbox = data.IsParameters && action !== 'close';
      if (wantsCheckbox) handler?.runWith(this.isChecked(key));
      else handler?.run();
    }
    this.removeMessageBox(key);
  }

  /** Stores the player's choice not to be asked this question again, if he has ticked it. */
  onButnCheck(key: number): void {
    const data = this.BoxShowMap.get(key)?.data;
    if (data && this.isChecked(key)) saveChoice(data);
  }

  /** Removes a box without running any of its actions. After the last box, the panel closes. */
  removeMessageBox(key: number): void {
    const box = this.BoxShowMap.get(key);
    if (!box) return;
    const { base, com, mask, data } = box;
    this.BoxShowMap.delete(key);
    Tween.clearAll(com);
    timer.clearAll(com);
    base.removeFromParent();
    this.MessageComArr.push({ base, com, mask });
    data.recover();
    this.ForcedState = [...this.BoxShowMap.values()].some((other) => other.data.cantClose);
    if (!this.BoxShowMap.size) this.closeInterfaceAndRestore();
  }

  /** Removes the boxes whose panel is no longer open. */
  clearPanelMessageBox(): void {
    for (const [key, { data: box }] of [...this.BoxShowMap]) {
      if (box.PanelId && !ManageBasis.PanelManage.IsPanelShow(box.PanelId)) this.removeMessageBox(key);
    }
  }

  /**
   * Removes the questions that were asked from these windows. Notices stay, because they may explain why the windows
   * have closed.
   */
  private closeQuestions(closedWindows: readonly number[]): void {
    for (const [key, { data, askerPanelId: asker }] of [...this.BoxShowMap]) {
      const wasAskerClosed = !!asker && closedWindows.includes(asker);
      const isQuestion = data.state !== MessageBoxKind.NOTICE;
      if (wasAskerClosed && isQuestion && !data.cantClose) this.removeMessageBox(key);
    }
  }

  /** Shows a countdown in the message. Returns the remaining seconds. */
  private showTimeLeft({ reason, remaining: endTime, content: message }: MessageBoxData, com: Box): number {
    const secondsLeft = (endTime ?? 0) - ManageBasis.CharData.time;
    const time = ComFunConfig.frameTime(Math.max(secondsLeft, 0));
    const content = com.getChild('content');
    content.visible = true;
    content.text =
      reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR
        ? TemplateReader.getLanguageById(Text.NEXT_DECLARATION, [time])
        : TemplateReader.getLanguageById(TIME_LEFT_TEXT, [time, message]);
    return secondsLeft;
  }

  /** Updates a countdown. At its end, the box closes as if the player had confirmed it. */
  private countDown(record: MessageBoxData, com: Box): void {
    const secondsLeft = this.showTimeLeft(record, com);
    if (secondsLeft >= 0) return;
    timer.clearAll(com);
    // The legion can declare war again: request how many declarations it has.
    if (record.reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR) ManageBasis.LegionLogic.sendUpdateInfo();
    const [key] = [...this.BoxShowMap].find(([, box]) => box.com === com) ?? [];
    if (key !== undefined) this.playHideAnimation('ok', key);
  }

  private isChecked(key: number): boolean {
    return !!this.BoxShowMap.get(key)?.com.getChild('butn_check').selected;
  }
}

function isCountDown({ reason }: MessageBoxData): boolean {
  return reason === MessageBoxID.WMAP_CITYITEM_TIME || reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR;
}

/** Runs the action of a question that the player does not want to be asked again. */
function confirmSilently(question: MessageBoxData): void {
  const { okHandler } = question;
  // Otherwise `releaseActions` would recycle the callback before it runs.
  question.okHandler = null;
  question.releaseActions();
  okHandler?.run();
}

/**
 * Removes an action from the record and returns it. Closing a box counts as cancelling, unless it has its own action.
 */
function takeHandler(record: MessageBoxData, action: Action): Callback | null {
  const name = action === 'close' && !record.closeHandler ? 'cancelHandler' : (`${action}Handler` as const);
  const handler = record[name];
  record[name] = null;
  return handler;
}

function showTexts(com: Box, { title, content }: MessageBoxData): void {
  for (const [field, text] of [
    [com.getChild('com_window').getChild('title'), title],
    [com.getChild('content'), content],
  ] as const) {
    field.visible = text !== '';
    if (text) field.text = text;
  }
}

/**
 * Makes the box higher for a long message, and the font smaller if the box would not fit on the screen. Boxes are
 * reused, so a short message resets both.
 */
function fitToText(com: Box): void {
  const content = com.getChild('content');
  content.fontSize = FONT_SIZE;
  const neededHeight = content.visible ? content.textHeight : 0;
  const heightAroundText = com.height - content.height;
  const maxHeight = stage.height - heightAroundText;
  const newHeight = clamp(neededHeight, content.initHeight, maxHeight);
  // Negative if the previous message in this box was longer.
  const growth = newHeight - content.height;
  com.height += growth;
  content.height += growth;
  com.getChild('com_icon').y += growth;
  while (content.visible && content.textHeight > maxHeight && content.fontSize > MIN_FONT_SIZE) content.fontSize--;
}

/** Time or number that a notice about the playing time shows; null for other messages. */
function timeInNotice({ cantClose, reason, remaining }: MessageBoxData): string | null {
  if (!cantClose) return null;
  if (reason === NOTICE_WITHOUT_TIME) return ComFunConfig.frameTimeC(0);
  if (!remaining) return null;
  if (NOTICES_WITH_TIME.includes(reason)) return ComFunConfig.frameTimeC(remaining);
  return reason === NOTICE_WITH_NUMBER ? TemplateReader.getLanguageById(NUMBER_LEFT_TEXT, [remaining]) : null;
}

/** Creates an empty box with its mask, the dark layer behind the box. */
function makeBox(): Omit<MessageBoxMap, 'data' | 'askerPanelId'> {
  const base = new UiComponent();
  const mask = UiPackage.createComponent('Common/DialogMask')!;
  const com = UiPackage.createComponent('Common/Win_MessageBox')!;
  mask.name = 'DialogMask';
  com.name = 'Win_MessageBox';
  com.setPivot(0.5, 0.5, true);
  base.addChild(mask);
  base.addChild(com);
  return { base, com, mask };
}
