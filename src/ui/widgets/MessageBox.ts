import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_Window } from '../framework/QF_Window';
import { showCost } from './costLine';
import type { MessageBoxData } from './MessageBoxData';
import type { MessageBoxMap } from './MessageBoxMap';

type Action = 'ok' | 'cancel' | 'close';
type Box = MessageBoxMap['com'];

const SHARED_CHOICE_IDS = 100153;
const NOT_TODAY_TEXT = 601376;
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
 * is in front.
 */
export class MessageBox extends QF_Window {
  /**
   * Prices that the player has accepted with "do not ask again", by the id of the question. Valid until the connection
   * ends.
   */
  static readonly AllPopupHideID = new Map<number, number>();
  static readonly LocalHideID = new Set<number>();
  static readonly NO_MORE_REMINDERS_TODAY = 'NO_MORE_REMINDERS_TODAY';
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

  static IsPopupHide(id: number, price = 0): boolean {
    return [MessageBox.AllPopupHideID, silentQuestionsOfToday()].some((silent) => isConfirmed(silent, id, price));
  }

  /** Does not ask this question again until the connection ends, unless the price is higher. */
  static hidePopup(id: number, price: number): void {
    const { AllPopupHideID, LocalHideID } = MessageBox;
    for (const one of LocalHideID.has(id) ? LocalHideID : [id]) AllPopupHideID.set(one, price);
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

  static getParentIDByData(record: ComPublicData | null): boolean {
    return (record as MessageBoxData | null)?.popupID === MessageBoxID.COM_GAMESOCKET_ERROR;
  }

  override onDisplay(record: MessageBoxData): boolean {
    // The panel was hidden only for a while, so its boxes still exist.
    if (record.isBack()) return this.BoxShowMap.size > 0 && super.onDisplay(this.m_PanelData);
    if (isSuppressed(record)) {
      const { okHandler } = record;
      record.okHandler = null;
      record.releaseActions();
      okHandler?.run();
      return this.BoxShowMap.size > 0 && super.onDisplay(this.m_PanelData);
    }
    const openBox = record.popupID
      ? [...this.BoxShowMap.values()].find((box) => box.data.popupID === record.popupID)
      : undefined;
    if (openBox) {
      openBox.askerPanelId = ManageBasis.PanelManage.frontWindow;
      this.setBoxShowInfo(openBox.com, openBox.mask, record);
      if (!isCountDown(record)) this.SpecialTreatment(record, openBox.com);
      openBox.data.cost = record.cost;
      openBox.data.price = record.price;
      openBox.data.about = record.about;
      openBox.data.releaseActions();
      for (const name of ['okHandler', 'cancelHandler', 'closeHandler'] as const) {
        openBox.data[name] = record[name];
        record[name] = null;
      }
      return super.onDisplay(this.m_PanelData);
    }
    this.craeteMessageBoxObj(record, this.BoxShowNum++);
    return super.onDisplay(record);
  }

  protected override belongingsChanged(): void {
    for (const { com, data } of this.BoxShowMap.values()) if (data.cost) showCost(com.getChild('com_icon'), data.cost);
  }

  /** Removes the boxes after all windows were closed, because their questions no longer make sense. */
  override closedWithAll(): void {
    if (!this.ForcedState) MessageBox.clearAllMessageBox();
  }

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

  craeteMessageBoxObj(record: MessageBoxData, key: number): void {
    const { base, com, mask } = this.MessageComArr.shift() ?? makeBox();
    this.BoxShowMap.set(key, { base, com, mask, data: record, askerPanelId: ManageBasis.PanelManage.frontWindow });
    mask.alpha = record.maskAlpha;
    mask.visible = record.IsShowMask;
    base.name = 'base';
    this.addChild(base);
    base.sortingOrder = record.priority;
    com.alpha = 0.6;
    Tween.to(com, { alpha: 1 }, 120);
    for (const [button, action] of [
      [com.getChild('com_window').getChild('btn_close'), 'close'],
      [com.getChild('butn_cancel_ltx'), 'cancel'],
      [com.getChild('butn_ok_ltx'), 'ok'],
    ] as const) {
      button.offAll(this);
      button.onClick(this, this.onClickFun, [action, key]);
    }
    mask.offAll(this);
    if (record.IsMaskClick) mask.onClick(this, this.onClickFun, ['close', key]);
    this.setBoxShowInfo(com, mask, record);
    if (record.reason) this.SpecialTreatment(record, com);
    timer.frameLoop(1, com, () => record.isOutdated && this.removeMessageBox(key));
  }

  setBoxShowInfo(com: Box, mask: UiComponent, record: MessageBoxData): void {
    const check = com.getChild('butn_check');
    check.selected = record.checkSelected;
    com.getChild('leftTime').visible = false;
    com.setPage('Show', record.state === MessageBoxKind.QUESTION_HIDEABLE_TODAY ? 0 : record.state);
    com.setPage('c_item', record.cost ? 1 : 0);
    if (record.cost) showCost(com.getChild('com_icon'), record.cost);
    const frame = com.getChild('com_window');
    for (const [field, text] of [
      [frame.getChild('title'), record.title],
      [com.getChild('content'), record.content],
    ] as const) {
      field.visible = text !== '';
      if (text) field.text = text;
    }
    fitToText(com);
    com.getChild('butn_cancel_ltx').title = record.leftBtn;
    com.getChild('butn_ok_ltx').title = record.rightBtn;
    check.title =
      record.noLongerStr ||
      TemplateReader.getLanguageById(
        record.state === MessageBoxKind.QUESTION_HIDEABLE_TODAY ? NOT_TODAY_TEXT : Text.DO_NOT_REMIND,
      );
    frame.getChild('btn_close').visible = !record.cantClose;
    if (record.cantClose) {
      this.ForcedState = true;
      mask.offAll(this);
    }
  }

  SpecialTreatment(record: MessageBoxData, com: Box): void {
    const { reason, remaining } = record;
    const timeField = com.getChild('leftTime');
    const show = (text: string) => {
      timeField.visible = true;
      timeField.text = text;
    };
    if (isCountDown(record)) {
      this.showTimeLeft(record, com);
      timer.loop(COUNTDOWN_INTERVAL_MS, com, () => this.countDown(record, com));
    } else if (record.cantClose && reason === NOTICE_WITHOUT_TIME) {
      show(ComFunConfig.frameTimeC(0));
    } else if (record.cantClose && remaining && NOTICES_WITH_TIME.includes(reason)) {
      show(ComFunConfig.frameTimeC(remaining));
    } else if (record.cantClose && remaining && reason === NOTICE_WITH_NUMBER) {
      show(TemplateReader.getLanguageById(1009021, [remaining]));
    }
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
    if (data.isOutdated) {
      this.removeMessageBox(key);
      return;
    }
    const checked = this.isChecked(key);
    if (data.noLongerType === 1 && checked) saveChoice(data);
    if (action === 'ok') this.onButnCheck(key);
    let name: 'okHandler' | 'cancelHandler' | 'closeHandler' = `${action}Handler`;
    if (name === 'closeHandler' && !data.closeHandler) name = 'cancelHandler';
    const handler = data[name];
    data[name] = null;
    if (data.IsParameters && action !== 'close') handler?.runWith(checked);
    else handler?.run();
    this.removeMessageBox(key);
  }

  onButnCheck(key: number): void {
    const data = this.BoxShowMap.get(key)?.data;
    if (data && this.isChecked(key)) saveChoice(data);
  }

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
    for (const [key, { data }] of [...this.BoxShowMap]) {
      if (data.PanelId && !ManageBasis.PanelManage.IsPanelShow(data.PanelId)) this.removeMessageBox(key);
    }
  }

  /**
   * Removes the questions that were asked from these windows. Notices stay, because they may explain why the windows
   * have closed.
   */
  private closeQuestions(askers: readonly number[]): void {
    for (const [key, { data, askerPanelId: asker }] of [...this.BoxShowMap])
      if (asker && askers.includes(asker) && data.state !== MessageBoxKind.NOTICE && !data.cantClose)
        this.removeMessageBox(key);
  }

  private showTimeLeft({ reason, remaining, content: said }: MessageBoxData, com: Box): number {
    const secondsLeft = (remaining ?? 0) - ManageBasis.CharData.time;
    const time = ComFunConfig.frameTime(Math.max(secondsLeft, 0));
    const content = com.getChild('content');
    content.visible = true;
    content.text =
      reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR
        ? TemplateReader.getLanguageById(Text.NEXT_DECLARATION, [time])
        : TemplateReader.getLanguageById(501064, [time, said]);
    return secondsLeft;
  }

  private countDown(record: MessageBoxData, com: Box): void {
    if (this.showTimeLeft(record, com) >= 0) return;
    timer.clearAll(com);
    if (record.reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR) ManageBasis.LegionLogic.sendUpdateInfo();
    for (const [key, box] of this.BoxShowMap) {
      if (box.com !== com) continue;
      this.playHideAnimation('ok', key);
      return;
    }
  }

  private isChecked(key: number): boolean {
    return !!this.BoxShowMap.get(key)?.com.getChild('butn_check').selected;
  }
}

function isCountDown({ reason }: MessageBoxData): boolean {
  return reason === MessageBoxID.WMAP_CITYITEM_TIME || reason === MessageBoxID.WMAP_CITYITEM_DECLAREWAR;
}

/**
 * Makes the box higher for a long message, and the font smaller if the box would not fit on the screen. Boxes are
 * reused, so a short message resets both.
 */
function fitToText(com: Box): void {
  const content = com.getChild('content');
  content.fontSize = FONT_SIZE;
  const maxTextHeight = content.height + stage.height - com.height;
  const needed = content.visible ? content.textHeight : 0;
  const additionalHeight = Math.max(Math.min(needed, maxTextHeight), content.initHeight) - content.height;
  for (const sized of [com, content]) sized.height += additionalHeight;
  com.getChild('com_icon').y += additionalHeight;
  if (needed > maxTextHeight)
    while (content.textHeight > maxTextHeight && content.fontSize > MIN_FONT_SIZE) content.fontSize--;
}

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

// Questions that the player does not want to be asked again

const today = () => TimeUtil.getDateTimeStr(ManageBasis.CharData?.time ?? 0, TimeUtil.ymd);

/** Questions that are not asked again today: the price that the player has agreed to, by the id of the question. */
function silentQuestionsOfToday(): Map<number, number> {
  const [date, entries] = (GameLocalStorage.getItem(MessageBox.NO_MORE_REMINDERS_TODAY) ?? '').split(':');
  return new Map(
    (date === today() ? splitList(entries) : []).map((entry) => {
      const [id, price = 0] = entry.split('=').map(Number);
      return [id, price];
    }),
  );
}

function isConfirmed(silent: ReadonlyMap<number, number>, id: number, price: number): boolean {
  const agreed = silent.get(id);
  return agreed !== undefined && price <= agreed;
}

function isSuppressed({ popupID, price, state }: MessageBoxData): boolean {
  if (!popupID) return false;
  if (state === MessageBoxKind.HIDEABLE_QUESTION) return isConfirmed(MessageBox.AllPopupHideID, popupID, price);
  return state === MessageBoxKind.QUESTION_HIDEABLE_TODAY && isConfirmed(silentQuestionsOfToday(), popupID, price);
}

function saveChoice({ popupID, price, state }: MessageBoxData): void {
  if (state === MessageBoxKind.HIDEABLE_QUESTION) MessageBox.hidePopup(popupID, price);
  else if (state === MessageBoxKind.QUESTION_HIDEABLE_TODAY) {
    const entries = [...silentQuestionsOfToday().set(popupID, price)].map(([id, agreed]) =>
      agreed ? `${id}=${agreed}` : id,
    );
    GameLocalStorage.setItem(MessageBox.NO_MORE_REMINDERS_TODAY, `${today()}:${entries.join()},`);
  }
}
