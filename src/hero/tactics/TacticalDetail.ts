import { explain } from '../../core/explain';
import { canPay, costCount } from '../../core/costs';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { AutoStep } from '../../player/AutoStep';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { showCost, showSource } from '../../ui/widgets/costLine';
import { TacticalCardCom } from './TacticalCardCom';
import { TacticalData, type TacticalInfo } from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalDetailParam } from './TacticalParams';
import { showSkill, skillText } from './tacticParts';
import { nextStep, stepKey, siteId } from './tacticRules';
import { fillEmptySites } from './fillSites';
import { HEROES, type MethodRow, type StepRow, findStep, isOpen, SITE_NUMBERS } from './tacticRows';
import { ONE_TACTIC, isCanUpgreate, isShowRedP } from './tacticDots';
import { getAryPropByTactical } from './tacticGrants';

const { API } = Proto;
const LEVEL_TEXT = 212021;
const MS_BETWEEN_UPGRADES = 600;
const BAR_ANIMATION_MS = 400;
const REDRAW_DELAY_MS = 450;
/** A lucky attempt gives this many times the usual experience, and is celebrated. */
const LUCKY_RATIO = 2;

/**
 * Window of one tactic: a formation with five sites, each for a hero or troop type. An upgrade of the tactic gives
 * experience. Enough experience gives a star, and with all stars the tactic can reach its next level.
 *
 * `update` draws the tactic, but not its bar, which `upgraded` animates. `sendUpgrade` requests an upgrade, and `upgraded`
 * shows its result. `auto` repeats upgrades until the player taps the window, lacks items, or the tactic has all stars.
 */
export class TacticalDetail extends QF_Dialog<'Bag/Method_Item'> {
  /** The five sites, each with its hero or troop type. */
  private readonly cards = SITE_NUMBERS.map((place) => new TacticalCardCom(this.view.getChild(`com_hero${place}`)));
  private readonly auto = new AutoStep(
    API.ProtoTactical_TacticalUpgradeTacticalReq,
    () => this.sendUpgrade(),
    MS_BETWEEN_UPGRADES,
  );
  /** The tactics through which the arrows lead: all of the same `type`. */
  private rows: MethodRow[] = [];
  /** Position of the shown tactic among `rows`. */
  private index = 0;
  /** Whether the tactics are for heroes (`HEROES`) or for troops (`TROOPS`). */
  private type = HEROES;

  constructor() {
    super('Bag/Method_Item');
    const { view } = this;
    view.onClick(this, () => this.auto.stop());
    view.getChild('btn_lvup').onClick(this, this.onClickStarUp);
    view.getChild('btn_lvup2').onClick(this, this.onClickShengJi);
    view.getChild('btn_add').onClick(this, (info: PointerInfo) => {
      info.stop();
      this.auto.start();
    });
    view.getChild('btn_add_l').onClick(this, () => this.showTactic(this.index - 1));
    view.getChild('btn_add_r').onClick(this, () => this.showTactic(this.index + 1));
    view.getChild('btn_reset').onClick(this, () => fillEmptySites(this.record, this.type));
    view
      .getChild('btn_attribute')
      .onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_PROP_PREVIEW, { aryProp: getAryPropByTactical(this.record) }),
      );
    for (const name of ['btn_skill', 'btn_skill_tips'] as const) {
      view
        .getChild(name)
        .onClick(this, () => openPanel(PanelManageIdx.TACTICAL_SKILL_PREVIEW, { _tData: this.record }));
    }
  }

  private get row(): MethodRow {
    return this.rows[this.index];
  }

  /** What the player has reached in the shown tactic: its level, stars, experience and sites. */
  private get record(): TacticalInfo {
    return TacticalData.inst.MapTactical[this.row.id];
  }

  /** The next star or level of the tactic; undefined at the highest one. */
  private get next(): StepRow | undefined {
    return nextStep(this.record, findStep)?.row;
  }

  /** Whether the tactic has all stars of its level, so that it can reach the next one. */
  private get hasAllStars(): boolean {
    return this.record.star >= Number(findStep(stepKey(this.record))?.star_max);
  }

  /** Opens the tactic number `idx` of its type, and draws it again after each reply that can change it. */
  override onDisplay(record: TacticalDetailParam): boolean {
    super.onDisplay(record);
    this.type = record.type;
    this.rows = TacticalData.inst.getAryTacticalByType(record.type);
    this.showTactic(record.idx);
    for (const code of [
      API.ProtoTactical_TacticalUnlockAssistedSiteReq,
      API.ProtoTactical_TacticalUnlockTacticalReq,
      API.ProtoTactical_TacticalGetInfoReq,
      API.ProtoTactical_TacticalReplaceAllHeroReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    GameEventManager.onMsg(API.ProtoTactical_TacticalUpgradeTacticalReq, this, this.upgraded);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.auto.stop();
  }

  override onClickHelp(): void {
    super.onClickHelp();
    explain(Text.TACTICS_HELP, this.m_btnHelp);
  }

  /** Shows the tactic at a position of `rows`. Beyond the last one, the first one follows. */
  private showTactic(index: number): void {
    this.auto.stop();
    this.index = (index + this.rows.length) % this.rows.length;
    this.showArrows();
    this.update();
    this.setBar();
  }

  /** Shows the arrows to the tactics before and after this one. A red dot means that there is something to improve. */
  private showArrows(): void {
    const { view, rows, index } = this;
    // Whether the player has the level for a tactic and has bought it.
    const isUnlocked = (row: MethodRow | undefined) => !!row && isOpen(row) && TacticalData.inst.getTIsAct(row.id);
    const arrows = [
      { name: 'btn_add_l', neighbour: rows[index - 1], tacticsBeyond: rows.slice(0, index) },
      { name: 'btn_add_r', neighbour: rows[index + 1], tacticsBeyond: rows.slice(index + 1) },
    ] as const;
    for (const { name, neighbour, tacticsBeyond } of arrows) {
      const arrow = view.getChild(name);
      arrow.visible = isUnlocked(neighbour);
      arrow.getChild('img_red').visible = tacticsBeyond.some((row) => isShowRedP(ONE_TACTIC, row.id));
    }
  }

  /** Shows the tactic's sites, level, skill, bonus, and what the next upgrade costs. */
  update(): void {
    const { view, row, record, next } = this;
    const step = findStep(stepKey(record));
    this.setTitle({ strTitle: row.name });
    this.cards.forEach((card, i) => card.onDisplay({ id: siteId(row.id, SITE_NUMBERS[i]) }));
    view.getChild('text_ltx').text = TemplateReader.getLanguageById2(LEVEL_TEXT, record.lv);
    const stars = view.getChild('lst_star');
    stars.itemRenderer = (i: number, star: UiOf<'Bag/Method_Item.lst_star_item'>) =>
      star.setPage('c_type', i < record.star);
    stars.numItems = step?.star_max ?? 0;
    // With all stars, the button for the next level replaces the one for the next star.
    view.setPage('c_state', this.hasAllStars);
    const skillLevel = Number(step?.skilllv);
    showSkill(view.getChild('btn_skill'), row.skill, skillLevel);
    view.getChild('lbl_skill').title = skillText(row.skill, skillLevel);

    // The present bonus and the one after the next upgrade. With all upgrades, there is only the present one.
    const isHighestStep = !next;
    view.setPage('c_lv', isHighestStep);
    view.getChild('text_prop1').text = view.getChild('text_prop_max').text = bonusText(step);
    if (!isHighestStep) view.getChild('text_prop2').text = bonusText(next);
    if (!next) this.auto.stop();
    this.showUpgradeCost();
    GameEventManager.event(GameEventType.TACTICAL_REDUPDATE);
  }

  /** Called when the player's money, items, heroes or troops have changed. */
  protected override belongingsChanged(): void {
    const { row, record } = this;
    this.cards.forEach((card, i) => {
      const id = siteId(row.id, SITE_NUMBERS[i]);
      const isUnlocked = !!record.siteInfos[id];
      // A locked site would lose its red dot, because drawing it marks its price as seen.
      if (isUnlocked) card.onDisplay({ id });
    });
    this.showUpgradeCost();
    this.showArrows();
  }

  /** Shows what an upgrade costs, and red dots if the player can pay. */
  private showUpgradeCost(): void {
    const { view, next } = this;
    if (next) showCost(view.getChild('com_cost1'), next.upCost);
    const canUpgrade = isCanUpgreate(this.record);
    for (const name of ['btn_lvup', 'btn_lvup2', 'btn_add'] as const) view.getChild(name).showRedPoint(canUpgrade);
  }

  /** Shows the experience for the next star without animation. */
  private setBar(): void {
    const { next } = this;
    if (!next) return;
    const bar = this.view.getChild('bar_exp');
    Tween.clearAll(bar);
    bar.max = next.exp;
    bar.value = this.record.exp;
  }

  // Upgrading the tactic

  /** Whether the player can pay for the next upgrade. If not, shows where to get the missing item. */
  private checkUpgradeCost(): boolean {
    const cost = this.next?.upCost ?? '';
    const isFree = !costCount(cost);
    if (this.next && (isFree || canPay(cost))) return true;
    if (cost) showSource(cost, false);
    this.auto.stop();
    return false;
  }

  /** Requests one upgrade. `auto` calls this repeatedly, until it returns false. */
  private sendUpgrade(): boolean {
    // The next level needs a tap of its own.
    const isLevelComplete = this.auto.running && this.hasAllStars;
    if (isLevelComplete || !this.checkUpgradeCost()) return false;
    TacticalLogic.sendTacticalUpgradeTacticalReq(this.row.id);
    return true;
  }

  onClickStarUp(): void {
    this.auto.stop();
    this.sendUpgrade();
  }

  /** Raises the tactic, which has all its stars, to the next level. The reply calls `upgraded` too. */
  onClickShengJi(): void {
    if (this.checkUpgradeCost()) TacticalLogic.sendTacticalUpgradeTacticalLvReq(this.row.id);
  }

  /**
   * Shows the result of an upgrade: a new level, a new star, or only more experience. `oldTacticalData` was stored with
   * the request. `ratio` is the factor by which luck has multiplied the experience.
   */
  private upgraded(ratio?: number): void {
    const { record } = this;
    const { oldTacticalData: previous } = TacticalData.inst;
    const bar = this.view.getChild('bar_exp');
    // The player may have opened another tactic before the reply arrived.
    if (previous?.tid !== record.tid) return;

    const hasNewLevel = previous.lv !== record.lv;
    const hasNewStar = previous.star !== record.star;
    const isAtHighestStep = !this.next;
    const hasMoreExperience = !isAtHighestStep && bar.value < record.exp;
    const redraw = () => {
      this.update();
      this.setBar();
    };

    if (hasNewLevel) {
      // Ends automatic upgrades.
      this.auto.stop();
      redraw();
      openPanel(PanelManageIdx.TACTICAL_UPGRADE, { _tData: this.record });
    } else if (hasNewStar) {
      // Fills the bar first, then shows the new star with the remaining experience.
      bar.tweenValue(bar.max, BAR_ANIMATION_MS);
      timer.once(REDRAW_DELAY_MS, this, redraw);
    } else if (hasMoreExperience) bar.tweenValue(record.exp, BAR_ANIMATION_MS);

    if (Number(ratio) >= LUCKY_RATIO) this.view.playTransition('ani_hit');
    this.showUpgradeCost();
  }
}

/** Text for the bonus that a step of the tactic gives to all of its sites. */
const bonusText = (step: StepRow | undefined): string =>
  TemplateReader.getLanguageById2(Text.SLOT_EFFECT, Math.round((step?.addition ?? 0) / 100));
