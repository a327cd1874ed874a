import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { type Prop } from '../core/readProps';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { payOrSource, showCost, showSource } from '../ui/widgets/costLine';
import { AutoStep } from './AutoStep';
import { Page } from '../ui/framework/Page';
import { type MilitaryChange, MilitaryLogic, rankOf, firstRowOf, starOf, MilitaryDot } from './MilitaryLogic';
import { drawProp, rankProps, rankRow, rowsOfRank, showStars, propsOfExperience } from './militaryRows';
import { floatLines, propChanges } from './props';
import { RankList } from './RankList';
import { showReward } from './dailyPay';

const RANK_TEXT = 206001;
const BAR_ANIMATION_MS = 400;
const REDRAW_AFTER_MS = 450;
/** Kind of the red dot on buttons for upgrades that the player can pay. */
const UPGRADE_DOT = 2;

/**
 * The page of the player's military rank, such as "Sergeant" with two stars. Each payment adds experience for the next
 * star; after the last star follows the next rank. Ranks and stars improve attributes, and some ranks have a skill.
 *
 * The reply to a payment calls `eventMilitaryUpdate`, which moves the experience bar. For a new star, the page changes
 * only when the bar is full: then `showNewStar` redraws it and presents the star.
 */
export class Military extends Page<'Bag/Military'> {
  private readonly rankList = new RankList(this.view);
  private readonly auto = new AutoStep(Proto.API.ProtoPlayer_PlayerUpgradeMilitaryReq, () => this.sendLevelup());

  constructor() {
    super('Bag/Military');
    const { view } = this;
    view.getChild('btn_up').onClick(this, this.onClickLevelUp);
    view.getChild('btn_autoUp').onClick(this, this.onClickAutoLevelUp);
    view.getChild('btn_upgrade').onClick(this, this.onClickUpgrade);
    // Claims a daily reward.
    view.getChild('btn_receive').onClick(this, () => MilitaryLogic.sendGetReward());
    view.getChild('com_cost').onClick(this, this.onClickCost);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.stopAutoLevelup();
    this.update();
    this.rankList.showRank();
    GameEventManager.on(GameEventType.MILITARY_UPDATE, this, this.eventMilitaryUpdate);
    return true;
  }

  protected override belongingsChanged(): void {
    this.eventBagUpdate();
  }

  override onHide(): void {
    super.onHide();
    this.stopAutoLevelup();
  }

  /** Id of the table row with the player's rank and star: 202 is rank 2 with two stars. */
  private get rowId(): number {
    return MilitaryLogic.inst.m_nTemID;
  }

  /** Id of the row that follows: the next star, or the next rank after the last star. */
  private get nextId(): number {
    const nextStar = this.rowId + 1;
    return rankRow(nextStar) ? nextStar : firstRowOf(rankOf(this.rowId) + 1);
  }

  /** Draws the player's rank, its experience and bonuses, and the next star. */
  update(): void {
    const row = rankRow(this.rowId);
    if (!row) return;
    const bar = this.view.getChild('com_expProgress');
    // The bar may still be moving after a payment.
    Tween.clearAll(bar);
    bar.max = row.exp;
    bar.value = MilitaryLogic.inst.m_nExp;
    this.writeBar(MilitaryLogic.inst.m_nExp);
    this.drawAllButBar();
  }

  /** Draws everything except the experience bar, which may still be moving. */
  private drawAllButBar(): void {
    const { view, rowId: id, nextId } = this;
    const rank = rankOf(id);
    this.rankList.draw();
    view.getChild('title_military').text = TemplateReader.getLanguageById2(RANK_TEXT, rankRow(id)?.name);
    // With all stars, the button for the promotion replaces the bar.
    const hasAllStars = starOf(id) === rowsOfRank(rank).length - 1;
    view.setPage('c_type', hasAllStars);
    showStars(view.getChild('com_starMilitary'), id);
    view.getChild('lod_rank').url = ResConfig.getMilitaryIcon(rank);

    // The bonuses of the player's star, and beside them those of the next star or rank.
    this.showProps('lst_propNow', rankProps(id, MilitaryLogic.inst.m_nExp));
    this.showProps('lst_propNext', rankProps(nextId, 0));
    const isHighestStar = !rankRow(nextId);
    view.setPage('c_max', isHighestStar);

    // Shows the price of the next payment, and the red dots.
    this.eventBagUpdate();
    showReward(view);
  }

  private writeBar(value: number): void {
    const bar = this.view.getChild('com_expProgress');
    bar.getChild('title').text = `${value}/${bar.max}`;
  }

  private showProps(name: 'lst_propNow' | 'lst_propNext', props: Prop[]): void {
    const list = this.view.getChild(name);
    list.itemRenderer = (index: number, item: UiOf<'Bag/rank_prop'>) => drawProp(props[index], item);
    list.numItems = props.length;
  }

  /** The price of a payment, or "" on the last star of the highest rank. */
  private get cost(): string {
    return rankRow(this.rowId)?.upCost ?? '';
  }

  /** Shows the price of the next payment, and marks the buttons if the player can pay it. */
  private eventBagUpdate(): void {
    const { view, cost } = this;
    const label = view.getChild('com_cost');
    label.visible = !!cost;
    if (cost) showCost(label, cost);
    const isAffordable = MilitaryLogic.inst.isShowRedDot(MilitaryDot.EXPERIENCE);
    view.getChild('btn_up').showRedPoint(isAffordable, UPGRADE_DOT);
    view.getChild('btn_autoUp').showRedPoint(isAffordable, UPGRADE_DOT);
    view.getChild('btn_upgrade').setPage('c_ani', isAffordable);
  }

  // Raising the military rank

  /**
   * Pays for more experience. Returns false if this is not possible or the experience bar is full: `auto` stops then.
   */
  sendLevelup(): boolean {
    const hasNextStar = !!rankRow(this.rowId + 1);
    if (!hasNextStar || !payOrSource(this.cost)) return false;
    MilitaryLogic.sendUpgrade();
    const bar = this.view.getChild('com_expProgress');
    return bar.value < bar.max;
  }

  onClickLevelUp(): void {
    this.stopAutoLevelup();
    this.sendLevelup();
  }

  onClickAutoLevelUp(): void {
    if (this.auto.running) return;
    guideDone();
    this.starAutoLevelup();
  }

  starAutoLevelup(): void {
    this.auto.start();
  }

  stopAutoLevelup(): void {
    this.auto.stop();
  }

  /** Pays for the promotion to the next rank. Its button appears when the player has all stars of his rank. */
  onClickUpgrade(): void {
    if (payOrSource(this.cost)) MilitaryLogic.sendUpgrade();
  }

  onClickCost(): void {
    if (this.cost) showSource(this.cost, false);
  }

  /** Called after a payment (`change`), and when the rank or a daily reward has changed in another way. */
  private eventMilitaryUpdate(change?: MilitaryChange): void {
    if (!change) {
      this.update();
      return;
    }
    const isNewStar = change.lastTemID !== change.curTemID;
    const bar = this.view.getChild('com_expProgress');
    bar.getChild('ani_up').playOnce();
    const hasDoubleExperience = change.crit === 1;
    if (hasDoubleExperience) this.view.getTransition('ani_critical').play();
    const goal = isNewStar ? bar.max : change.curExp;
    bar.tweenValue(goal, BAR_ANIMATION_MS);
    this.writeBar(goal);

    if (isNewStar) {
      this.stopAutoLevelup();
      // The page shows the old star until the bar is full.
      timer.once(REDRAW_AFTER_MS, this, this.showNewStar, [change]);
    } else this.drawAllButBar();
    this.showAttrUpdate(change);
  }

  private showNewStar({ lastTemID, lastExp, curTemID, curExp }: MilitaryChange): void {
    this.update();
    this.rankList.showRank();
    openPanel(PanelManageIdx.MILITARY_STAR, { lastTemID, lastExp, curTemID, curExp });
  }

  /** Shows what a payment has added to the attributes, as floating texts. */
  showAttrUpdate({ lastTemID, lastExp, curTemID, curExp }: MilitaryChange): void {
    const isNewStar = lastTemID !== curTemID;
    if (isNewStar) {
      // A new star begins without experience.
      const [before, now] = [rankProps(lastTemID, lastExp), rankProps(curTemID, 0)];
      floatLines(propChanges(before, now));
    } else {
      const gainedExperience = Math.max(curExp - lastExp, 0);
      floatLines(propChanges([], propsOfExperience(curTemID, gainedExperience)));
    }
  }
}
