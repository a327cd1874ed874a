import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { readProps, type Prop } from '../core/readProps';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { Proto } from '../proto/Proto';
import { ComSlot } from '../ui/widgets/ComSlot';
import { payOrSource, showCost, showSource } from '../ui/widgets/costLine';
import { AutoStep } from './AutoStep';
import { Page } from '../ui/framework/Page';
import { type MilitaryChange, MilitaryLogic, rankOf } from './MilitaryLogic';
import { drawProp, rankProps, rankRow, rowsOfRank, showStars } from './militaryRows';
import { floatLines, propChanges } from './props';

const RANK_TEXT = 206001;
const SKILL_TEXT = 206003;
const CLAIM_ONE_OF_TEXT = 212003;
const BAR_ANIMATION_MS = 400;
const REDRAW_AFTER_MS = 450;

/**
 * The page of the player's military rank. Each payment adds experience for the next star; after the last star follows
 * the next rank.
 */
export class Military extends Page<'Bag/Military'> {
  private readonly ranks = new Set(TemplateReader.getTemplateArray('Military').map((row) => rankOf(row.id))).size;
  private readonly auto = new AutoStep(Proto.API.ProtoPlayer_PlayerUpgradeMilitaryReq, () => this.sendLevelup());

  constructor() {
    super('Bag/Military');
    const { view } = this;
    view.getChild('lst_military').setRenderer(this, this.drawRank);
    view.getChild('lst_military').on('clickitem', this, () => this.updateSkillInfo());
    view.getChild('btn_up').onClick(this, this.onClickLevelUp);
    view.getChild('btn_autoUp').onClick(this, this.onClickAutoLevelUp);
    view.getChild('btn_upgrade').onClick(this, this.onClickUpgrade);
    view.getChild('btn_receive').onClick(this, () => MilitaryLogic.sendGetReward());
    view.getChild('com_cost').onClick(this, this.onClickCost);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.stopAutoLevelup();
    this.update();
    this.showRank();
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

  private get rowId(): number {
    return MilitaryLogic.inst.m_nTemID;
  }

  private get nextId(): number {
    return rankRow(this.rowId + 1) ? this.rowId + 1 : 100 * (rankOf(this.rowId) + 1);
  }

  update(change?: MilitaryChange): void {
    const { view, rowId: id } = this;
    const row = rankRow(id);
    if (!row) return;
    if (change && this.moveBar(change)) return;
    const { m_nExp } = MilitaryLogic.inst;
    const rank = rankOf(id);
    if (!change) {
      const bar = view.getChild('com_expProgress');
      Tween.clearAll(bar);
      bar.max = row.exp;
      bar.value = m_nExp;
      this.writeBar(m_nExp);
    }
    view.getChild('lst_military').numItems = this.ranks;
    view.getChild('title_military').text = TemplateReader.getLanguageById2(RANK_TEXT, row.name);
    view.setPage('c_type', id % 100 === rowsOfRank(rank).length - 1);
    showStars(view.getChild('com_starMilitary'), id);
    view.getChild('lod_rank').url = ResConfig.getMilitaryIcon(rank);
    this.showProps('lst_propNow', rankProps(id, m_nExp));
    this.showProps('lst_propNext', rankProps(this.nextId, 0));
    view.setPage('c_max', rankRow(this.nextId) ? 0 : 1);
    this.eventBagUpdate();
    this.showReward();
  }

  /**
   * Animates the experience bar. Returns true if the star has changed: then the page is redrawn when the bar is full.
   */
  private moveBar(change: MilitaryChange): boolean {
    const { view } = this;
    const flash = view.getChild('com_expProgress').getChild('ani_up');
    flash.visible = true;
    flash.setPlaySettings(
      0,
      -1,
      1,
      0,
      Callback.of(null, () => (flash.visible = false)),
    );
    flash.playing = true;
    if (change.crit === 1) view.getTransition('ani_critical').play();
    const bar = view.getChild('com_expProgress');
    const showNewStar = change.lastTemID !== change.curTemID;
    const goal = showNewStar ? bar.max : change.curExp;
    bar.tweenValue(goal, BAR_ANIMATION_MS);
    this.writeBar(goal);
    if (!showNewStar) return false;
    this.stopAutoLevelup();
    timer.once(REDRAW_AFTER_MS, this, this.risen, [change]);
    return true;
  }

  private risen({ lastTemID, lastExp, curTemID, curExp }: MilitaryChange): void {
    this.update();
    this.showRank();
    openPanel(PanelManageIdx.MILITARY_STAR, { lastTemID, lastExp, curTemID, curExp });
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

  private get cost(): string {
    return rankRow(this.rowId)?.upCost ?? '';
  }

  private eventBagUpdate(): void {
    const { view, cost } = this;
    const label = view.getChild('com_cost');
    label.visible = !!cost;
    if (cost) showCost(label, cost);
    const affordable = MilitaryLogic.inst.isShowRedDot(1);
    view.getChild('btn_up').showRedPoint(affordable, 2);
    view.getChild('btn_autoUp').showRedPoint(affordable, 2);
    view.getChild('btn_upgrade').setPage('c_ani', affordable);
  }

  private showReward(): void {
    const { m_mapRewardState, waitingRank } = MilitaryLogic.inst;
    const waiting = [...m_mapRewardState.values()].filter((state) => state === 1).length;
    const rank = waitingRank || rankOf(this.rowId);
    const button = this.view.getChild('btn_receive');
    button.enabled = waiting > 0;
    button.title =
      waiting > 1
        ? TemplateReader.getLanguageById2(CLAIM_ONE_OF_TEXT, waiting)
        : TemplateReader.getLanguageById(Text.CLAIM);
    button.showRedPoint(MilitaryLogic.inst.isShowRedDot(2));
    const rewards = splitList(rankRow(100 * rank)?.dailyReward);
    for (const [i, name] of (['com_item', 'com_item1'] as const).entries()) {
      const slot = this.view.getChild(name);
      slot.visible = i in rewards;
      if (slot.visible) ComSlot.setComSlot(slot, rewards[i], true).setOnClick(true);
    }
  }

  private drawRank(index: number, item: UiOf<'Bag/Military.lst_military_item'>): void {
    item.setPage('c_max', index === this.ranks - 1 ? 0 : 1);
    item.setPage('c_state', rankOf(this.rowId) >= index + 1 ? 0 : 1);
    item.setPage('c_skill', rankRow(100 * (index + 1))?.skill ? 1 : 0);
    item.getChild('lod_rank').url = ResConfig.getMilitaryIcon(index + 1);
  }

  private showRank(): void {
    const list = this.view.getChild('lst_military');
    const rank = rankOf(this.rowId);
    list.selectedIndex = Math.max(rank - 1, 0);
    list.scrollToView(Math.max(rank - 2, 0), false, true);
    this.updateSkillInfo(true);
  }

  /**
   * Shows the skill of the selected rank. When the page opens, a rank without a skill shows that of the nearest lower
   * rank.
   */
  updateSkillInfo(opening = false): void {
    const { view } = this;
    const chosen = view.getChild('lst_military').selectedIndex + 1;
    let rank = chosen;
    while (opening && rank > 1 && !rankRow(100 * rank)?.skill) rank--;
    const row = rankRow(100 * rank);
    if (!row?.skill) return;
    const skill = TemplateReader.getTemplateById('Skill', row.skill);
    view.setPage('c_lock', this.rowId >= 100 * chosen ? 0 : 1);
    view.getChild('title_skill').text = TemplateReader.getLanguageById2(SKILL_TEXT, skill?.name, row.name);
    view.getChild('lod_skill').url = ResConfig.getHeroSkillUrl(skill?.icon || row.skill);
    view.getChild('text_skill').text = HeroData.getSkillCommonDesc(row.skill, row.skilllv || 1);
  }

  // Raising the military rank

  /**
   * Pays for more experience. Returns false if this is not possible or the experience bar is full: `auto` stops then.
   */
  sendLevelup(): boolean {
    if (!rankRow(this.rowId + 1) || !payOrSource(this.cost)) return false;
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
    this.auto.stop();
    this.auto.start();
  }

  stopAutoLevelup(): void {
    this.auto.stop();
  }

  onClickUpgrade(): void {
    if (payOrSource(this.cost)) MilitaryLogic.sendUpgrade();
  }

  onClickCost(): void {
    if (this.cost) showSource(this.cost, false);
  }

  private eventMilitaryUpdate(change?: MilitaryChange): void {
    this.update(change);
    if (change) this.showAttrUpdate(change);
  }

  showAttrUpdate({ lastTemID, lastExp, curTemID, curExp }: MilitaryChange): void {
    if (lastTemID !== curTemID) {
      floatLines(propChanges(rankProps(lastTemID, lastExp), rankProps(curTemID, 0)));
      return;
    }
    const row = rankRow(curTemID);
    const steps = MilitaryLogic.inst.steps(row?.upCost, Math.max(curExp - lastExp, 0));
    floatLines(
      propChanges(
        [],
        readProps(row?.add_range).map((prop) => ({ ...prop, share: prop.share * steps, flat: prop.flat * steps })),
      ),
    );
  }
}
