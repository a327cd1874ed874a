import { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback, type Fn } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { slipOf } from '../../engine/slipOf';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiConfig } from '../../engine/ui/UiConfig';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_SoundManager } from '../framework/QF_SoundManager';
import { QF_Window } from '../framework/QF_Window';
import { ComSlot } from './ComSlot';
import { isOverRow } from './isOverRow';
import type { GrantedEquip, ObtainItemDialogData } from './ObtainItemDialogData';
import { soulsOf } from './rewardSouls';
import { gradeOf } from './rewardGrades';
import { ForgedEquipment } from './ForgedEquipment';

type Cell = UiOf<'Common/ObtainItem_Dialog.lst_item_item'>;

interface AgainStatus {
  /** 1 shows the button "try again", which runs the callback that was set by `onCallbackAgain`. */
  status: number;
  curValue?: number;
  needValue?: number;
  text?: string;
}

// Values of `cState`, which are also the pages of "cState".
const FORGED_EQUIPMENT = 2;
const SHOWN_AT_ONCE = 3;
const PASS_WITH_NEW_LEVELS = 5;
const PASS_LEVELS_BOUGHT = 6;

const NO_LEGION_TEXT = 601460;
const REWARD_SOUND = 130;
/** `openType` of rewards after which other features wait for the end of this window. */
const NOTIFIES_WHEN_CLOSED = 1;
const COUNT_UP_MS = 600;
/** With more rewards than this, the list scrolls. */
const MAX_WITHOUT_SCROLLING = 10;
/** Pixels between the rewards and the additional gifts beside them. */
const GIFT_GAP = 50;
const BAND_BORDER = 25;

/**
 * The reward window. `startReveal` shows the first reward and a timer the others (`revealNext`); a tap meanwhile shows
 * all of them (`skip`). Equipment that the player has forged is shown by `ForgedEquipment`.
 */
export class ObtainItem_Dialog extends QF_Window<'Common/ObtainItem_Dialog'> {
  readonly OBTAIN_ITEM_TIMER = 420;

  m_aryItem: (string | GrantedEquip)[] = [];
  m_curShowNum = 0;
  private readonly forged = new ForgedEquipment(this.view, this);
  private readonly skipLayer = UiPackage.createComponent('Common/DialogMask')!;
  private readonly usualTitle = this.view.getChild('title').text;
  private rewards!: ObtainItemDialogData;
  private hasExpBonus = false;
  private gifts: string[] = [];
  private onAgainCallback: Callback | null = null;
  private onClosedCallback: Callback | null = null;
  private againStatus: AgainStatus | null = null;
  private pressPosition: { x: number; y: number } | null = null;

  constructor() {
    super('Common/ObtainItem_Dialog', { maskAlpha: 0.9, mode: 'full' });
    const { view, skipLayer } = this;
    const list = view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawEntry);
    list.on('down', this, this.onListPress);
    list.on('up', this, this.onListRelease);
    view.getChild('lst_free').touchable = false;
    view.getChild('lst_free').setRenderer(this, this.drawGift);
    view.getChild('btn_confirm').onClick(this, () => this.onClickBack());
    view.getChild('img_toumingbg').onClick(this, () => this.onClickBack());
    view.getChild('btn_back').onClick(this, () => this.onClickBack(true));
    view.getChild('btn_tryagain').onClick(this, this.onAgain);
    skipLayer.alpha = 0;
    skipLayer.onClick(this, this.skip);
    this.addChild(skipLayer);
    this.resize();
  }

  static onClickEquipByInfo(equip: GrantedEquip): void {
    const randProp = splitList(equip.propStr).map((prop) => ({ prop }));
    openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { itemID: equip.itemId, uid: equip.equipUid, randProp });
  }

  /** Shows or hides the button "try again". The price in `status` is for the message if the player cannot pay it. */
  setStatus(status: AgainStatus): void {
    this.view.setPage('c_button', status.status);
    this.againStatus = status;
  }

  onCallbackAgain(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.onAgainCallback = Callback.of(owner, method, args);
  }

  onCallbackClose(owner: object | null, method: Fn, args: unknown[] = []): void {
    this.onClosedCallback = Callback.of(owner, method, args);
  }

  pause(): void {
    timer.clear(this, this.revealNext);
  }

  resume(): void {
    if (this.isRevealing) timer.loop(this.OBTAIN_ITEM_TIMER, this, this.revealNext);
  }

  /** Shows rewards. The window does not open if there are none. */
  override onDisplay(record: ObtainItemDialogData): boolean {
    const hasLegion = ManageBasis.classes.LegionData.isHaveLegion();
    if (!hasLegion) hideLegionItems(record.item);
    const entries = [...record.item, ...record.aryEquip];
    // Forged equipment is not among the entries, but in `Equipid`.
    const isForgedEquipment = record.cState === FORGED_EQUIPMENT;
    if (!isForgedEquipment && !entries[0]) {
      report('ObtainItem_Dialog: 奖励为空');
      return false;
    }

    super.onDisplay(record);
    this.rewards = record;
    this.m_aryItem = entries;
    this.view.setPage('cState', record.cState);
    this.view.setPage('c_result', record.cResult);
    this.resetWindow(record);

    // Forged equipment stays until the player presses a button.
    this.setMaskClick(!isForgedEquipment);
    if (isForgedEquipment) this.forged.show(record);
    else this.startReveal(record);
    QF_SoundManager.playOtherSound(REWARD_SOUND);
    this.view.getChild('ani_title').playOnce();
    return true;
  }

  override resize(): void {
    super.resize();
    if (!this.skipLayer) return;
    this.skipLayer.setSize(stage.width, stage.height);
    this.addChild(this.skipLayer);
  }

  override closeInterface(): void {
    super.closeInterface();
    guideDone();
    GameEventManager.event(GameEventType.BEGION_TURN_OVER);
    const { onClosedCallback: closed } = this;
    this.onClosedCallback = null;
    closed?.run();
  }

  /** Continues what has waited for the end of this window. */
  override onHide(): void {
    super.onHide();
    this.view.getChild('lst_item').numItems = 0;
    this.warnOfLegionLimit();
    if (this.rewards.openType === NOTIFIES_WHEN_CLOSED)
      GameEventManager.event(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE);
    GameEventManager.event(GameEventType.EVENT_SHOW_ACHIEVE);
    askForRating();
  }

  override onHideSuccess(): void {
    super.onHideSuccess();
    GameEventManager.event(GameEventType.COMMON_OBTAINITEM_ONHIDE);
  }

  // Preparing the window

  /**
   * Removes what the previous rewards have left in the window, and sets what does not depend on the kind of rewards.
   */
  private resetWindow(record: ObtainItemDialogData): void {
    const { view } = this;
    const hasOwnTitle = record.title.length > 1;
    view.getChild('title').text = hasOwnTitle ? record.title : this.usualTitle;
    this.m_curShowNum = 1;
    this.pressPosition = null;
    // Removes the button "try again" and the callbacks. The caller can set new ones when the window has opened.
    view.setPage('c_button', false);
    this.againStatus = null;
    this.onClosedCallback = null;
    this.onAgainCallback = null;
    this.gifts = record.gift ?? [];
    view.setPage('c_free', this.gifts.length > 0);
    this.hasExpBonus = record.isAddPer;
    this.skipLayer.visible = false;
    view.getChild('ani_item').visible = false;
  }

  /** Shows the gifts, and the rewards one after another or all at once. */
  private startReveal({ cState: state, param }: ObtainItemDialogData): void {
    const { view } = this;
    const hasNewPassLevel = state === PASS_WITH_NEW_LEVELS || state === PASS_LEVELS_BOUGHT;
    if (hasNewPassLevel) {
      const [oldLevel, newLevel] = String(param).split(',');
      view.getChild('text_level_desL').text = TemplateReader.getLanguageById(Text.LEVEL_IN_FULL, [oldLevel]);
      view.getChild('text_level_desR').text = TemplateReader.getLanguageById(Text.LEVEL_IN_FULL, [newLevel]);
    }
    view.getChild('lst_free').numItems = this.gifts.length;
    if (state === SHOWN_AT_ONCE) {
      this.m_curShowNum = this.m_aryItem.length;
      this.showEntries();
      return;
    }
    // A tap on this layer reveals the remaining rewards.
    this.skipLayer.visible = true;
    this.showEntries();
    timer.loop(this.OBTAIN_ITEM_TIMER, this, this.revealNext);
  }

  /** Shows the first `m_curShowNum` rewards. A long list can scroll. */
  private showEntries(): void {
    this.placeLists();
    const list = this.view.getChild('lst_item');
    if (list.scrollPane) {
      list.scrollPane.touchEffect = this.m_aryItem.length > MAX_WITHOUT_SCROLLING;
      list.scrollPane.scrollTop();
    }
    list.numItems = this.m_curShowNum;
  }

  /**
   * Places the rewards and the gifts beside each other, in the middle of the window. The list of rewards gets the size
   * for all of them at once, so that none moves when the next one appears.
   */
  private placeLists(): void {
    const { view } = this;
    const [rewardList, giftList] = [view.getChild('lst_item'), view.getChild('lst_free')];
    const { width, height } = rewardList.roomFor(Math.min(this.m_aryItem.length, MAX_WITHOUT_SCROLLING));
    rewardList.setSize(width, height);
    giftList.resizeToFit();
    const hasGifts = this.gifts.length > 0;
    const widthOfBoth = hasGifts ? width + GIFT_GAP + giftList.width : width;
    const heightOfBoth = hasGifts ? Math.max(rewardList.height, giftList.height) : rewardList.height;
    rewardList.x = Math.round((view.width - widthOfBoth) / 2);
    giftList.setXY(rewardList.x + width + GIFT_GAP, rewardList.y);
    view.getChild('img_bg_bottom').height = heightOfBoth + BAND_BORDER;
  }

  // Showing the rewards one by one

  /** Shows one more reward, until all are shown. */
  private revealNext(): void {
    // A single reward is shown from the beginning, so none is left.
    const isNoneLeft = this.isAllShown;
    if (isNoneLeft) {
      this.skipLayer.visible = false;
      this.endReveal();
      return;
    }
    this.m_curShowNum++;
    // The player can still skip the flash of the last reward: `appear` hides `skipLayer` after it.
    if (this.isAllShown) this.endReveal();
    const list = this.view.getChild('lst_item');
    list.numItems = this.m_curShowNum;
    list.scrollToView(this.m_curShowNum - 1);
    QF_SoundManager.playOtherSound(REWARD_SOUND);
  }

  /** Whether the rewards appear one after another. A tap on `skipLayer` shows all of them. */
  private get isRevealing(): boolean {
    return this.skipLayer.visible;
  }

  private get isAllShown(): boolean {
    return this.m_curShowNum >= this.m_aryItem.length;
  }

  private endReveal(): void {
    timer.clear(this, this.revealNext);
    GameEventManager.event(GameEventType.PUB_SHOW_ANI_END);
  }

  /** Shows all remaining rewards at once. Called when the player taps while they appear one after another. */
  private skip(): void {
    // Higher than the number of rewards, so that `drawEntry` shows none of them with an animation.
    this.m_curShowNum = this.m_aryItem.length * 2 + 5;
    this.view.getChild('lst_item').numItems = this.m_aryItem.length;
    this.skipLayer.visible = false;
    this.view.getChild('ani_item').visible = false;
    this.endReveal();
  }

  /** Draws a reward. The newest one appears a moment later, with an animation. */
  private drawEntry(index: number, cell: Cell): void {
    const entry = this.m_aryItem[index];
    cell.offAll(this);
    cell.getTransition('trs_scale').stop();
    const isNewest = index === this.m_curShowNum - 1;
    if (!this.isRevealing || !isNewest) {
      this.draw(cell, entry);
      return;
    }
    // Waits until the list has scrolled to this cell, because the animation plays where the cell is then.
    cell.getChild('group_item').visible = false;
    ComSlot.clear(cell);
    const replacesEarlier = false;
    timer.once(1, this, this.appear, [index, cell, entry], replacesEarlier);
  }

  /** Shows the newest reward with a flash. */
  private appear(index: number, cell: Cell, entry: string | GrantedEquip): void {
    if (!cell.onStage) return;
    const flash = this.view.getChild('ani_item');
    const picture = cell.getChild('loader_content');
    const middle = picture.localToStage(picture.width / 2, picture.height / 2);
    const place = this.view.stageToLocal(middle.x, middle.y);
    flash.setXY(place.x - flash.width / 2, place.y - flash.height / 2);
    flash.playOnce(
      Callback.of(this, () => {
        // Nothing is left to skip: the next tap reaches the window.
        const isLast = index === this.m_aryItem.length - 1;
        if (isLast) this.skipLayer.visible = false;
      }),
    );
    this.draw(cell, entry);
    cell.getTransition('trs_scale').play();
  }

  /** Draws a reward: equipment, a hero or troop type, or an item. */
  private draw(cell: Cell, entry: string | GrantedEquip): void {
    cell.getChild('group_item').visible = true;
    cell.getChild('ani_side').visible = false;
    if (typeof entry !== 'string') {
      ComSlot.createEx(cell, { itemID: entry.itemId, itemValue: 1 });
      cell.onClick(this, ObtainItem_Dialog.onClickEquipByInfo, [entry]);
      return;
    }
    const unitKind = GameDataConfig.formatCostType(Number(entry.split(':')[0]));
    const isUnit = unitKind === GameDataConfig.COST_TYPE_HERO || unitKind === GameDataConfig.COST_TYPE_ARMY;
    if (isUnit) drawUnit(cell, entry);
    else this.drawItem(cell, entry);
  }

  /** Draws an item: "kind:id:count". With a fourth field, the shown count runs up from `count` to that number. */
  private drawItem(cell: Cell, entry: string): void {
    const [, id, count, finalCount] = entry.split(':').map(Number);
    const slot = ComSlot.setComSlot(cell, entry, count > 0);
    if (id === GameDataConfig.RESOURCE_ID_EXP && this.hasExpBonus)
      slot.showSetExp(count, ManageBasis.classes.ActivityGetBackLogic.rate);
    if (this.rewards.cState === SHOWN_AT_ONCE && finalCount)
      ManageBasis.TweenEffect.playNum(count, finalCount, cell.getChild('text_num'), COUNT_UP_MS, false);
  }

  private drawGift(index: number, slot: UiOf<'Common/Com_Slot_Default'>): void {
    slot.setPage('c_free', true);
    ComSlot.setComSlot(slot, this.gifts[index]).setShowName(true);
  }

  // Taps

  /** Closes the window. Forged equipment closes only with the back button, not with a tap elsewhere. */
  private onClickBack(isBackButton = false): void {
    if (this.rewards.cState === FORGED_EQUIPMENT && !isBackButton) return;
    this.closeInterfaceAndRestore();
  }

  private onListPress(info: PointerInfo): void {
    this.pressPosition = { x: info.stageX, y: info.stageY };
  }

  /** A tap beside the entries closes the window; dragging a long list does not. */
  private onListRelease(info: PointerInfo): void {
    const isTap = !this.pressPosition || slipOf(this.pressPosition, info) < UiConfig.dragDistance;
    this.pressPosition = null;
    const isShortList = this.m_aryItem.length < MAX_WITHOUT_SCROLLING;
    const isBesideEntries = !isOverRow(this.view.getChild('lst_item'), info);
    if (isBesideEntries && (isShortList || isTap)) this.onClickBack();
  }

  /** Repeats the purchase or draw that has brought the rewards, or says what the player lacks for it. */
  private onAgain(): void {
    const { onAgainCallback: again, againStatus: price } = this;
    this.onAgainCallback = null;
    if (again) again.run();
    else if (price?.text && Number(price.curValue) < Number(price.needValue)) prompt(price.text);
  }

  /** Tells the player that legion experience above the daily limit is lost. */
  private warnOfLegionLimit(): void {
    const gained = this.m_aryItem.reduce((sum, entry) => {
      const [kind, id, count] = typeof entry === 'string' ? entry.split(':').map(Number) : [];
      const isLegionExp = kind === ComSlot.ITEM && id === GameDataConfig.RESOURCE_ID_LEGION_EXP;
      return isLegionExp ? sum + count : sum;
    }, 0);
    const legion = ManageBasis.classes.LegionData;
    // The server sends the remaining limit before it sends the reward, so 0 means that the limit is reached.
    const isLimitReached = legion.inst.m_nDaySurplusExp <= 0;
    if (gained > 0 && isLimitReached) prompt(legion.isHaveLegion() ? Text.LEGION_EXPERIENCE_IS_FULL : NO_LEGION_TEXT);
  }
}

/**
 * Draws a hero or troop type: "kind:id:count", or "kind:id:star" for a single hero with this star. A fourth field of 1
 * means that the player already had the unit and receives souls instead.
 */
function drawUnit(cell: Cell, entry: string): void {
  const [kind, id, countOrStar, wasOwned] = entry.split(':').map(Number);
  const becomesSouls = wasOwned === 1;
  if (becomesSouls) {
    ComSlot.createEx(cell, { ...soulsOf(kind, id, countOrStar), isClick: true });
    return;
  }
  const isSingleHero = kind === GameDataConfig.COST_TYPE_HERO_STAR;
  const count = isSingleHero ? 1 : countOrStar;
  const unit = `${GameDataConfig.formatCostType(kind)}:${id}`;
  // The entry has no count, because `setComSlot` would show it as the level of the unit.
  const slot = ComSlot.setComSlot(cell, `${unit}:0`, false).setcolorByQuality(gradeOf(unit)?.grade ?? 0);
  if (count > 1) slot.setNum(count);
  cell.getChild('ani_side').visible = true;
}

/** Asks the player to rate the game, if an earlier event has requested this for the end of the next reward window. */
function askForRating(): void {
  const rating = ManageBasis.classes.ComWellComment;
  if (!rating || rating.SHOW_COMMON_WELL_COMMENT < 0) return;
  const record = new ComPublicData();
  record.tab = rating.SHOW_COMMON_WELL_COMMENT;
  rating.SHOW_COMMON_WELL_COMMENT = -1;
  ManageBasis.PanelManage.showPanel(PanelManageIdx.COMMON_WELL_COMMENT, record);
}

/** Legion items, such as legion experience, are not shown to a player without a legion. */
function hideLegionItems(rewards: string[]): void {
  const otherItems = rewards.filter((entry) => !isLegionItem(entry));
  rewards.splice(0, rewards.length, ...otherItems);
}

function isLegionItem(entry: string): boolean {
  const [kind, id] = entry.split(':').map(Number);
  return (
    kind === ComSlot.ITEM &&
    Number(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type) === GameDataConfig.ITEM_TYPE_LEGION
  );
}
