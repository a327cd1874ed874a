import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';
import { isOverRow } from './isOverRow';
import type { ObtainItemSwapData2 } from './ObtainItemSwapData2';
import { NextStep, continueSweep, hideOpener, nextStepOf, trainHero } from './sweepNextStep';
import { PassNote, drawPass } from './sweepPass';

type Row = UiOf<'Common/ObtainItem_swap.List_item'>;

const ROW_INTERVAL_MS = 400;
/** From this number of rows on, the list scrolls to the newest one. */
const ROWS_TO_SCROLL = 3;
/** Text for the reason why the sweep has ended: enough items, or stopped early. */
const RESULT_TEXT: Record<number, TextId> = { 1: 501037, 2: 503007 };

/**
 * Shows the rewards of a sweep pass by pass, then offers the next step. A sweep wins a beaten stage again without a
 * battle, once in each pass.
 *
 * After the animation of the title, `revealNext` adds a row every `ROW_INTERVAL_MS`. The last row is the summary: it
 * shows the button for the next step, such as the training of a hero. A tap shows all remaining rows at once.
 */
export class ObtainItem_Swap extends QF_Window<'Common/ObtainItem_swap'> {
  static readonly DEFAULT_DISPLAY_TEXTID = 106034;
  private results: ObtainItemSwapData2 | null = null;
  private shownRowCount = 0;
  private headingText: TextId = 0;

  constructor() {
    super('Common/ObtainItem_swap', { mode: 'full' });
    const { view } = this;
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    list.on('down', this, this.onListPress);
    view.getChild('btn_back').onClick(this, () => super.closeInterface());
    view.getChild('btn_train').onClick(this, this.onTrain);
    view.getChild('com_money_value').onClick(this, () => ManageBasis.classes.HeroData.getMoneyFrom(this.trainingPrice));
  }

  /** Shows the title, then the passes one after another. */
  override onDisplay(record: ObtainItemSwapData2): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.results = record;
    view.getChild('List').touchable = true;
    this.headingText = record.textID || ObtainItem_Swap.DEFAULT_DISPLAY_TEXTID;
    view.setPage('c_button', NextStep.NONE);
    // The picture of the title appears one frame after its animation has begun.
    const title = view.getChild('img_title');
    title.visible = false;
    timer.frameOnce(1, this, () => (title.visible = true));
    this.playTitle();
    // The animation between two scenes may have covered the title: play it again.
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.playTitle);
    return true;
  }

  protected override belongingsChanged(): void {
    this.showMoney();
  }

  private get passCount(): number {
    return this.results?.data.length ?? 0;
  }

  /** Whether all rows are shown: one for each pass, and one with the summary. */
  private get isAllShown(): boolean {
    return this.shownRowCount > this.passCount;
  }

  /** Silver that the offered training of the hero costs. */
  private get trainingPrice(): number {
    return this.results?.lackStr ?? 0;
  }

  /** Plays the animation of the title, then begins to show the passes, or continues with the next one. */
  private playTitle(): void {
    timer.clear(this, this.revealNext);
    this.view.getChild('ani_title').playOnce(
      Callback.of(this, () => {
        timer.loop(ROW_INTERVAL_MS, this, this.revealNext);
        this.revealNext();
      }),
    );
  }

  /** Shows one more pass, and after the last one the summary. */
  private revealNext(): void {
    const hasNoPasses = !this.passCount;
    if (hasNoPasses) {
      timer.clear(this, this.revealNext);
      super.closeInterface();
      return;
    }
    if (this.isAllShown) {
      timer.clear(this, this.revealNext);
      GameEventManager.event(GameEventType.OBTAINITEMSWAP_COMPELETED);
      return;
    }
    this.shownRowCount++;
    const list = this.view.getChild('List');
    list.numItems = this.shownRowCount;
    if (this.shownRowCount >= ROWS_TO_SCROLL) list.scrollToView(this.shownRowCount - 1, true);
  }

  /** Draws the heading and the rewards of a pass, or the summary in the last row. */
  private drawRow(index: number, row: Row): void {
    const { data: passes } = this.results!;
    if (index >= passes.length) {
      this.drawSummary(row);
      return;
    }
    drawPass(row, passes[index], index, this.headingText);
  }

  /**
   * Draws the last row, which says why the sweep has ended. The player has seen all passes now: shows the button for the
   * next step, and lets him scroll.
   */
  private drawSummary(row: Row): void {
    const next = nextStepOf(this.results!);
    const { type: reasonOfEnd } = this.results!;
    row.setPage('ShowEnd', reasonOfEnd);
    row.setPage('c_baoji', PassNote.NONE);
    this.view.getChild('List').touchable = true;
    const text = RESULT_TEXT[reasonOfEnd];
    row.getChild('txt_Satisfy').text = text ? TemplateReader.getLanguageById(text) : '';
    const button = this.view.getChild('btn_train');
    if (next === NextStep.TRAIN_HERO) {
      button.title = TemplateReader.getLanguageById(Text.TRAIN);
      this.showMoney();
    } else if (next === NextStep.CONTINUE_SWEEP) {
      button.title = TemplateReader.getLanguageById(Text.SWEEP);
    }
    this.view.setPage('c_button', next);
  }

  private showMoney(): void {
    const money = this.view.getChild('com_money_value');
    money.getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    money.getChild('title').text = ComFunConfig.frameColorCurrSilver(this.trainingPrice);
  }

  /** Does the next step that the button offers: trains the hero or continues the sweep. */
  private onTrain(): void {
    const { trainingPrice: silver } = this;
    const next = nextStepOf(this.results!);
    const isTraining = next === NextStep.TRAIN_HERO;
    if (isTraining && ManageBasis.CharData.silver < silver) {
      // Shows where the player can get silver.
      ManageBasis.classes.HeroData.getMoneyFrom(silver);
      return;
    }
    // `closeInterface` removes the record from this window.
    const results = this.results!;
    super.closeInterface();
    if (isTraining) trainHero(results);
    else continueSweep(results);
  }

  private onListPress(info: PointerInfo): void {
    if (!isOverRow(this.view.getChild('List'), info)) this.closeInterface();
  }

  /**
   * Called for a tap beside the rows. The first tap shows all remaining rows, the next one closes the window. Buttons call
   * `super.closeInterface`, which closes the window at once.
   */
  override closeInterface(): void {
    if (this.passCount && !this.isAllShown) {
      this.showAllRows();
      return;
    }
    super.closeInterface();
    // Also closes the window from which the player has started the sweep.
    hideOpener();
  }

  /** Skips the animation. */
  private showAllRows(): void {
    const { passCount } = this;
    const list = this.view.getChild('List');
    timer.clear(this, this.revealNext);
    this.view.getChild('ani_title').visible = false;
    this.view.getChild('ani_title').playing = false;
    const summary = 1;
    this.shownRowCount = passCount + summary;
    list.scrollPane?.cancelDragging();
    // `drawSummary` makes the list touchable again.
    list.touchable = false;
    list.numItems = this.shownRowCount;
    list.scrollToView(passCount, true);
  }

  /** Empties the window. */
  override onHide(): void {
    super.onHide();
    const { view } = this;
    view.getChild('List').numItems = 0;
    this.results = null;
    this.shownRowCount = 0;
    const movie = view.getChild('ani_title');
    movie.visible = false;
    movie.playing = false;
    // Without an offer to train the hero or to continue the sweep, the window from which he has started it closes too.
    const shownOffer: NextStep = view.getController('c_button').selectedIndex;
    if (shownOffer === NextStep.NONE) hideOpener();
  }
}
