import { explain } from '../../core/explain';
import { canPay, costCount } from '../../core/costs';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { AutoStep } from '../../player/AutoStep';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { showCost, showSource } from '../../ui/widgets/costLine';
import { CampData } from '../troops/CampData';
import { HeroData } from '../heroes/HeroData';
import { TacticalCardCom } from './TacticalCardCom';
import {
  findStep,
  HEROES,
  isOpen,
  type MethodRow,
  type StepRow,
  TacticalData,
  type TacticalInfo,
  type Unit,
} from './TacticalData';
import { TacticalLogic } from './TacticalLogic';
import type { TacticalDetailParam } from './TacticalParams';
import { showSkill, SITES, skillText, uidAt } from './tacticParts';
import { nextStep, stepKey } from './tacticRules';

const { API } = Proto;
const LEVEL_TEXT = 212021;
const NO_EMPTY_SITE_TEXTS = { [HEROES]: 212044, 2: 212055 } as Record<number, TextId>;
const MS_BETWEEN_UPGRADES = 600;
const BAR_ANIMATION_MS = 400;
const REDRAW_DELAY_MS = 450;
const HIT_RATIO = 2;

const percent = (step: StepRow | undefined): string =>
  TemplateReader.getLanguageById2(Text.SLOT_EFFECT, Math.round((step?.addition ?? 0) / 100));

/**
 * Chooses the best free hero or troop type for every empty site (position for one unit) of a tactic. Returns the uids
 * of the chosen units by site.
 */
export function fillSites<T extends { uid: number }>(
  sites: readonly number[],
  units: readonly T[],
  bestFor: (site: number, free: T[]) => T[],
): Record<string, number> {
  let free = [...units];
  const chosen: Record<string, number> = {};
  for (const site of sites) {
    const [best] = bestFor(site, free);
    if (!best) continue;
    chosen[site] = best.uid;
    free = free.filter((unit) => unit !== best);
  }
  return chosen;
}

/** Window of one tactic: its sites, its level and its upgrades. */
export class TacticalDetail extends QF_Dialog<'Bag/Method_Item'> {
  private readonly cards = SITES.map(
    (place) => new TacticalCardCom(this.view.getChild(`com_hero${place}` as 'com_hero1')),
  );
  private readonly auto = new AutoStep(
    API.ProtoTactical_TacticalUpgradeTacticalReq,
    () => this.sendUpgrade(),
    MS_BETWEEN_UPGRADES,
  );
  private rows: MethodRow[] = [];
  private index = 0;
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
    view.getChild('btn_add_l').onClick(this, this.switchTactic, [-1]);
    view.getChild('btn_add_r').onClick(this, this.switchTactic, [1]);
    view.getChild('btn_reset').onClick(this, this.fillEmptySites);
    view
      .getChild('btn_attribute')
      .onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_PROP_PREVIEW, { aryProp: TacticalData.getAryPropByTactical(this.record) }),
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

  private get record(): TacticalInfo {
    return TacticalData.inst.MapTactical[this.row.id];
  }

  private get next(): StepRow | undefined {
    return nextStep(this.record, findStep)?.row;
  }

  private get isFull(): boolean {
    return this.record.star >= Number(findStep(stepKey(this.record))?.star_max);
  }

  override onDisplay(record: TacticalDetailParam): boolean {
    super.onDisplay(record);
    this.type = record.type;
    this.rows = TacticalData.inst.getAryTacticalByType(record.type);
    this.index = record.idx;
    this.switchTactic(0);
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

  private switchTactic(by: number): void {
    this.auto.stop();
    this.index = (this.index + by + this.rows.length) % this.rows.length;
    this.showArrows();
    this.update();
    this.setBar();
  }

  private showArrows(): void {
    const { view, rows } = this;
    const { inst } = TacticalData;
    const canShow = (row: MethodRow | undefined) => !!row && isOpen(row) && inst.getTIsAct(row.id);
    const arrows = [
      ['btn_add_l', rows[this.index - 1], rows.slice(0, this.index)],
      ['btn_add_r', rows[this.index + 1], rows.slice(this.index + 1)],
    ] as const;
    for (const [name, neighbour, beyond] of arrows) {
      const arrow = view.getChild(name);
      arrow.visible = canShow(neighbour);
      arrow.getChild('img_red').visible = beyond.some((row) => TacticalData.isShowRedP(1, row.id));
    }
  }

  update(): void {
    const { view, row, record, next } = this;
    const step = findStep(stepKey(record));
    this.setTitle({ strTitle: row.name });
    this.cards.forEach((card, i) => card.onDisplay({ id: row.id + SITES[i] }));
    view.getChild('text_ltx').text = TemplateReader.getLanguageById2(LEVEL_TEXT, record.lv);
    const stars = view.getChild('lst_star');
    stars.itemRenderer = (i: number, star: UiOf<'Bag/Method_Item.lst_star_item'>) =>
      star.setPage('c_type', i < record.star);
    stars.numItems = step?.star_max ?? 0;
    view.setPage('c_state', this.isFull);
    view.setPage('c_lv', next ? 0 : 1);
    showSkill(view.getChild('btn_skill'), row.skill, Number(step?.skilllv));
    view.getChild('lbl_skill').title = skillText(row.skill, Number(step?.skilllv));
    view.getChild('text_prop1').text = view.getChild('text_prop_max').text = percent(step);
    if (next) view.getChild('text_prop2').text = percent(next);
    else this.auto.stop();
    this.showUpgradeCost();
    GameEventManager.event(GameEventType.TACTICAL_REDUPDATE);
  }

  protected override belongingsChanged(): void {
    const { row, record } = this;
    // Do not draw locked sites again: this would remove the red dot of a price that the player has not seen yet.
    this.cards.forEach((card, i) => {
      const id = row.id + SITES[i];
      if (record.siteInfos[id]) card.onDisplay({ id });
    });
    this.showUpgradeCost();
    this.showArrows();
  }

  /** Shows what an upgrade costs, and red dots if the player can pay. */
  private showUpgradeCost(): void {
    const { view, next } = this;
    if (next) showCost(view.getChild('com_cost1'), next.upCost);
    const possible = TacticalData.inst.isCanUpgreate(this.record);
    for (const name of ['btn_lvup', 'btn_lvup2', 'btn_add'] as const) view.getChild(name).showRedPoint(possible);
  }

  private setBar(): void {
    const { next } = this;
    if (!next) return;
    const bar = this.view.getChild('bar_exp');
    Tween.clearAll(bar);
    bar.max = next.exp;
    bar.value = this.record.exp;
  }

  // Upgrading the tactic

  private checkUpgradeCost(): boolean {
    const cost = this.next?.upCost ?? '';
    if (this.next && (!costCount(cost) || canPay(cost))) return true;
    if (cost) showSource(cost, false);
    this.auto.stop();
    return false;
  }

  /** Sends one upgrade request. Returns false when the automatic repetition must stop. */
  private sendUpgrade(): boolean {
    if ((this.auto.running && this.isFull) || !this.checkUpgradeCost()) return false;
    TacticalLogic.sendTacticalUpgradeTacticalReq(this.row.id);
    return true;
  }

  onClickStarUp(): void {
    this.auto.stop();
    this.sendUpgrade();
  }

  onClickShengJi(): void {
    if (this.checkUpgradeCost()) TacticalLogic.sendTacticalUpgradeTacticalLvReq(this.row.id);
  }

  private upgraded(ratio?: number): void {
    const { record } = this;
    const old = TacticalData.inst.oldTacticalData;
    const bar = this.view.getChild('bar_exp');
    // The player may have opened another tactic before the reply arrived.
    if (old?.tid !== record.tid) return;
    if (old.lv !== record.lv) {
      this.auto.stop();
      this.update();
      this.setBar();
      openPanel(PanelManageIdx.TACTICAL_UPGRADE, { _tData: record });
    } else if (old.star !== record.star) {
      bar.tweenValue(bar.max, BAR_ANIMATION_MS);
      timer.once(REDRAW_DELAY_MS, this, () => {
        this.update();
        this.setBar();
      });
    } else if (this.next && bar.value < record.exp) bar.tweenValue(record.exp, BAR_ANIMATION_MS);
    if (Number(ratio) >= HIT_RATIO) this.view.playTransition('ani_hit');
    this.showUpgradeCost();
  }

  // Filling the tactic's empty sites with the best units

  private fillEmptySites(): void {
    const { inst } = TacticalData;
    const { record, type } = this;
    const empty = Object.keys(record.siteInfos)
      .map(Number)
      .filter((site) => !uidAt(record, site))
      .sort((a, b) => a - b);
    if (!empty.length) {
      prompt(NO_EMPTY_SITE_TEXTS[type]);
      return;
    }
    const [units, busy] =
      type === HEROES ? [Object.values(HeroData.getHero()), inst.MapHero] : [CampData.inst.getArmyData(), inst.MapArmy];
    const heroInfos = fillSites(
      empty,
      (units as Unit[]).filter((unit) => !(busy[unit.uid] > 0)),
      (site, free) => inst.candidates(site, free),
    );
    TacticalLogic.sendTacticalReplaceAllHeroReq({ tid: record.tid, heroInfos });
  }
}
