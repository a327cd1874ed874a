import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { MessageBoxID } from '../../../core/MessageBoxID';
import { itemName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { SysGameConfig } from '../../../core/SysGameConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text, type TextId } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { PointerInfo } from '../../../engine/Input';
import { timer } from '../../../engine/Timers';
import { Tween } from '../../../engine/Tween';
import { CharData } from '../../../player/CharData';
import { QF_SoundManager } from '../../../ui/framework/QF_SoundManager';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ItemAccessPopupData } from '../../../ui/widgets/ItemAccessPopupData';
import { HeroData } from '../../heroes/HeroData';
import { bookExperience, experienceIn } from '../../heroes/heroLevels';
import { showGains } from './gains';
import { countingTime, levelPlan } from './levelPlan';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const HIGHEST_NOW_TEXT = 201217;
const ASK_FOR_RAREST_TEXT = 108589;
const RAREST = SysGameConfig.LV_UP_ITEM_ID.at(-1)!;
const LEVEL_SOUND = 116;
const MAIN_ATTRIBUTES = 3;
const BUTTONS = ['btn_blue', 'btn_yellow'] as const;
const BOOKS = ['btn_jinyang0', 'btn_jinyang1', 'btn_jinyang2', 'btn_jinyang3'] as const;
/**
 * Page numbers of the UI controller "c_max": the unit can gain levels, has the highest level, or has reached the
 * player's level, which no unit can exceed.
 */
const State = { rising: 0, top: 1, atPlayersLevel: 2 };

interface Levelled {
  id: number;
  lv: number;
  exp: number;
}

export interface LevelRow {
  /** Experience needed from the level below to this one. */
  exp: number;
  props: Record<string, number>;
}

/** Parameters of the popup that shows where to get what is missing. */
export type Source = Partial<ItemAccessPopupData>;

export const playerExperience = (text: TextId = Text.PLAYER_LEVEL_FIRST): Source => ({
  itemID: GameDataConfig.RESOURCE_ID_EXP,
  memo: TemplateReader.getLanguageById(text),
});

/**
 * Raises heroes and troop types with experience books: by one level, or as far as the books last. No unit can exceed
 * the player's level.
 */
export abstract class LevelPage<Unit extends Levelled> extends Page<'Hero3/HeroInfoUI_Up'> {
  protected unit!: Unit;
  /** Id of the unit that the open request raises; 0 for none. */
  private raisedId = 0;

  constructor() {
    super('Hero3/HeroInfoUI_Up');
    const { view } = this;
    view.getChild('btn_blue').onClick(this, this.sendOneLevel);
    view.getChild('btn_yellow').onClick(this, this.sendAllLevel);
    view.getChild('btn_Plvup').onClick(this, this.getLevelBtn);
    view.getChild('btn_prop').onClick(this, this.getPropPage);
    BOOKS.forEach((name, i) => view.getChild(name).onClick(this, this.getBookClick, [SysGameConfig.LV_UP_ITEM_ID[i]]));
  }

  protected abstract drawName(unit: Unit): void;
  protected abstract levelText(level: number): string;
  protected abstract rowOf(level: number): LevelRow;
  protected abstract attributesOf(unit: Unit): Record<string, number>;
  /** Whether the unit's experience and the player's books are enough for the next level. */
  protected abstract hasRedDot(unit: Unit): boolean;
  protected abstract missingSource(unit: Unit): Source | null;
  protected abstract send(unit: Unit, all: boolean): void;
  protected abstract isWaiting(unit: Unit): boolean;
  /** The unit's level before the last request, and whether the request asked for all possible levels. */
  protected abstract lastRequest(): { from: number; all: boolean };
  /** Called when the level-up animation has ended. */
  protected onLevelUpShown(): void {}

  private get atTop(): boolean {
    return this.unit.lv >= SysGameConfig.HERO_LV_MAX;
  }

  private get next(): LevelRow {
    return this.rowOf(Math.min(this.unit.lv + 1, SysGameConfig.HERO_LV_MAX));
  }

  /** `mode` is 1 after a reply: the page then animates the gained levels. */
  setData(unit: Unit = this.unit, mode = 0): void {
    this.stopAnimation();
    this.unit = unit;
    const { view, next, atTop } = this;
    this.drawName(unit);
    view.getChild('text_Lv_now').text = this.levelText(unit.lv);
    view.getChild('text_Lv_max').text = TemplateReader.getLanguageById(HIGHEST_NOW_TEXT, CharData.lv);
    view.getChild('text_exp').text = atTop ? '' : `${unit.exp || 0}/${next.exp}`;
    const now = this.rowOf(unit.lv).props;
    const value = (number = 0) => ComFunConfig.frameValue2(number);
    showGains(
      view.getChild('lst_prop'),
      HeroData.getNewProp()
        .slice(0, MAIN_ATTRIBUTES)
        .map(([key]) => ({ key, now: value(now[key]), next: value(next.props[key]) })),
      atTop,
    );
    for (const name of BUTTONS) view.getChild(name).showRedPoint(this.hasRedDot(unit));
    this.refreshItem();
    const isAnswer = mode === 1 && this.raisedId === unit.id && !this.isReplyForOther(unit);
    const { from, all } = this.lastRequest();
    if (isAnswer) this.raisedId = 0;
    if (isAnswer && from > 0 && unit.lv >= from) this.sliderBar(from, all);
    else this.drawLevel();
  }

  /** Whether the reply was for another unit while the request for this one is still open. */
  protected isReplyForOther(_unit: Unit): boolean {
    return false;
  }

  refreshItem(): void {
    BOOKS.forEach((name, i) => {
      const id = SysGameConfig.LV_UP_ITEM_ID[i];
      const book = this.view.getChild(name);
      book.getChild('text_exp').text = `+${experienceIn(id)}`;
      const bookCount = CharData.getResValue(id);
      ComSlot.setComSlot(book.getChild('btn_book'), `${ComSlot.ITEM}:${id}:${bookCount}`)
        .setOnClick(false)
        .setNum(ComFunConfig.frameValue2(bookCount));
    });
  }

  // Drawing the level without animation

  private drawLevel(): void {
    const { view, unit, atTop } = this;
    const bar = view.getChild('bar_expProgress');
    view.setPage('c_max', atTop ? State.top : unit.lv >= CharData.lv ? State.atPlayersLevel : State.rising);
    view.getChild('text_lv').text = this.levelText(unit.lv);
    view.getChild('text_lv2').text = atTop ? TemplateReader.getLanguageById(Text.MAX) : this.levelText(unit.lv + 1);
    view.getChild('text_exp').visible = true;
    bar.min = 0;
    bar.max = atTop ? 1 : this.next.exp;
    bar.value = atTop ? 1 : unit.exp || 0;
    this.enableButtons(true);
  }

  private enableButtons(enabled: boolean): void {
    for (const name of BUTTONS) this.view.getChild(name).enabled = enabled;
  }

  // Level-up animation

  /**
   * Fills the bar once for each level and counts the number up. The animation ends early if the player raises the unit
   * again or shows another one.
   */
  private sliderBar(from: number, all: boolean): void {
    const { view, unit, atTop } = this;
    const bar = view.getChild('bar_expProgress');
    const levels = unit.lv - from;
    const finalShare = atTop ? 1 : Math.min((unit.exp || 0) / this.next.exp, 1);
    const plan = levelPlan(levels, all, atTop);
    this.enableButtons(unit.lv < CharData.lv);
    // The bar shows shares instead of experience, since every level needs a different amount.
    const share = bar.max ? Math.min(bar.value / bar.max, 1) : 0;
    bar.max = 1;
    bar.value = share;
    view.getChild('text_exp').visible = !(all && levels);
    for (const fill of plan) {
      if (fill.emptyAt !== undefined) timer.once(fill.emptyAt, this, () => (bar.value = 0));
      Tween.to(
        bar,
        { value: fill.full ? 1 : finalShare },
        fill.time,
        undefined,
        Callback.of(this, this.getSoundPlay, [fill.sound, fill === plan.at(-1)]),
        fill.at,
      );
    }
    this.tweenEffectLv(from, countingTime(levels, all));
  }

  private getSoundPlay(sound: boolean | undefined, last: boolean): void {
    if (sound) QF_SoundManager.playOtherSound(LEVEL_SOUND);
    if (last) this.getClick();
  }

  private readonly counted = { level: 0 };

  private tweenEffectLv(from: number, time: number): void {
    const { view, counted, unit } = this;
    const show = () => {
      const level = Math.floor(counted.level);
      view.getChild('text_lv').text = this.levelText(level);
      view.getChild('text_lv2').text = this.levelText(Math.min(level + 1, SysGameConfig.HERO_LV_MAX));
    };
    counted.level = from;
    show();
    Tween.to(counted, { level: unit.lv }, time).onUpdate = show;
  }

  private getClick(): void {
    this.stopAnimation();
    this.drawLevel();
    // The player may have left this page during the animation. Call `onLevelUpShown` only while the page is visible.
    if (this.effectivelyVisible) this.onLevelUpShown();
  }

  private stopAnimation(): void {
    timer.clearAll(this);
    Tween.clearAll(this.counted);
    Tween.clearAll(this.view.getChild('bar_expProgress'));
  }

  override onHide(): void {
    super.onHide();
    this.stopAnimation();
    this.raisedId = 0;
  }

  // Buttons that raise the level

  sendOneLevel(): void {
    this.requestLevels(false);
  }

  sendAllLevel(): void {
    if (SysGameConfig.GUIDE_ONGOING || !this.takesRarest()) {
      this.requestLevels(true);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.RAREST_BOOKS,
      content: TemplateReader.getLanguageById(ASK_FOR_RAREST_TEXT, [itemName(RAREST)]),
      okHandler: Callback.of(this, this.requestLevels, [true]),
    });
  }

  /** Whether raising the unit to the player's level needs the rarest books. These are used last. */
  private takesRarest(): boolean {
    let lack = -(this.unit.exp || 0);
    for (let level = this.unit.lv + 1; level <= CharData.lv; level++) lack += this.rowOf(level).exp;
    const rarestCount = CharData.getResValue(RAREST);
    return rarestCount > 0 && lack > bookExperience() - rarestCount * experienceIn(RAREST);
  }

  private requestLevels(all: boolean): void {
    const { unit } = this;
    if (this.atTop || this.isWaiting(unit)) return;
    // A red dot means that the unit can rise, even without books: its leftover experience may be enough.
    const lack = this.hasRedDot(unit) ? null : this.missingSource(unit);
    if (lack) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, lack);
      return;
    }
    this.raisedId = unit.id;
    this.send(unit, all);
    this.enableButtons(!this.isWaiting(unit));
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
  }

  private onRequestFailed(): void {
    if (!this.isWaiting(this.unit)) this.enableButtons(true);
  }

  getLevelBtn(): void {
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, playerExperience());
  }

  getPropPage(): void {
    openPanel(PanelManageIdx.HEROPROPPOP, { prop: this.attributesOf(this.unit) });
  }

  private getBookClick(id: number, info: PointerInfo): void {
    info.stop();
    openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${ComSlot.ITEM}:${id}:${CharData.getResValue(id)}` });
  }
}
