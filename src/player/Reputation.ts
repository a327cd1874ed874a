import { propName } from '../core/attr';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { readProps, type Prop } from '../core/readProps';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { Proto } from '../proto/Proto';
import { ComSlot } from '../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../ui/widgets/costLine';
import { AutoStep } from './AutoStep';
import { CharData } from './CharData';
import { Page } from '../ui/framework/Page';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { propChanges, floatLines, propValue } from './props';
import { type ReputationChange, ReputationLogic } from './ReputationLogic';
import { reputationSpan } from './rules';
import { type Stage, frameOf, stageAt } from './reputationStages';

const LEVEL_TEXT = 310001;
const NEXT_FRAME_TEXT = 310002;
const OWN_FRAME_TEXT = 310004;
const BAR_ANIMATION_MS = 400;
const REDRAW_AFTER_MS = 450;
const UNLOCK_WINDOW_AFTER_MS = 700;
/** Kind of the red dot on buttons for upgrades that the player can pay. */
const UPGRADE_DOT = 2;

/**
 * The page where the player pays items for experience, which raises his reputation. Each level has several stages, which
 * he reaches by the experience within the level. A stage improves attributes. Some stages unlock a head frame, the border
 * of the player's portrait.
 *
 * The reply to a payment calls `eventReputationUpdate`, which moves the experience bar and shows what the player has
 * gained with a new stage. After a new level, `update` redraws the page when the bar is full.
 */
export class Reputation extends Page<'Temple/Reputation'> {
  /** Repeats `sendLevelup` until it returns false or the player reaches a new level. */
  private readonly auto = new AutoStep(Proto.API.ProtoPlayer_PlayerUpgradePrestigeReq, () => this.sendLevelup());

  constructor() {
    super('Temple/Reputation');
    const { view } = this;
    view.getChild('btn_Evolution_ltx').onClick(this, this.onClickLevelUp);
    view.getChild('btn_OneKeyEvolution_ltx').onClick(this, this.onClickAutoLevelUp);
    view.getChild('com_cost').onClick(this, this.onClickCost);
    view.getChild('btn_change').onClick(this, () => openPanel(PanelManageIdx.PLAYER_HERO_FRAME));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.PLAYER_HEAD_FRAME_UPDATE, this, this.update);
    ComFunConfig.createHeroSpineAni(this.view.getChild('img_Pos'), null, CharData.getHeadId);
    this.stopAutoLevelup();
    this.update();
    GameEventManager.on(GameEventType.REPUTATION_UPDATE, this, this.eventReputationUpdate);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.stopAutoLevelup();
  }

  /** Id of the reputation stage that the player has reached, or 0. Stages are numbered through all levels. */
  private get stageId(): number {
    const { m_nLv: level, m_nExp: experience } = ReputationLogic.inst;
    return ReputationLogic.getTemplateID(level, experience);
  }

  /** Draws the player's reputation. */
  update(): void {
    if (!stageAt(this.stageId)) return;
    this.drawAllButBar();
    const { m_nLv: level, m_nExp: experience } = ReputationLogic.inst;
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    // The bar may still be moving after a payment.
    Tween.clearAll(bar);
    bar.max = this.getMaxExp();
    bar.value = experience;
    this.writeBar(level, experience);
  }

  /** Draws everything except the experience bar with its level, which may still be moving. */
  private drawAllButBar(): void {
    const { view, stageId } = this;
    const stage = stageAt(stageId)!;
    const nextStage = stageAt(stageId + 1);
    const isHighestStage = !nextStage;
    view.setPage('c_status', isHighestStage);

    // The attributes, beside those of the next level. On the last level, the goal is its last stage.
    const stages = TemplateReader.getTemplateArray('Reputation');
    const goal = stages.find(({ lv }) => lv > ReputationLogic.inst.m_nLv) ?? stages.at(-1)!;
    const nextProps = goal.id > stageId ? readProps(goal.prop) : null;
    const props = readProps(stage.prop);
    const list = view.getChild('lst_prop');
    list.itemRenderer = (index: number, item: UiOf<'Temple/Reputation.lst_prop_item'>) =>
      this.onRenderAttrItem(index, item, props[index], nextProps);
    list.numItems = props.length;

    view.getChild('text_probability').text = TemplateReader.getLanguageById2(
      Text.CHANCE_OF,
      Math.floor(stage.showRate / 100),
    );
    this.showFrame(nextStage);
    this.belongingsChanged();
    view.getChild('btn_change').showRedPoint(PlayerHeadFrameLogic.inst.isShowRedDot());
  }

  private writeBar(level: number, experience: number): void {
    const { view } = this;
    const bar = view.getChild('com_bar').getChild('bar_1');
    view.getChild('text_ltx0').text = TemplateReader.getLanguageById2(LEVEL_TEXT, level);
    bar.getChild('title').text = `${experience}/${bar.max}`;
  }

  /** Draws an attribute with its present value and, unless the highest level is reached, with its next value. */
  private onRenderAttrItem(
    index: number,
    item: UiOf<'Temple/Reputation.lst_prop_item'>,
    prop: Prop,
    nextProps: Prop[] | null,
  ): void {
    const nextProp = nextProps?.[index];
    item.setPage('c_icon', false);
    const hasNoNextValue = !nextProps;
    item.setPage('c_max', hasNoNextValue);
    // Every second row has a background.
    item.setPage('c_bg', index % 2);
    item.getChild('text_name').text = propName(prop.key, prop.kind);
    item.getChild('text_prop').text = item.getChild('text_prop_max').text = propValue(prop);
    item.getChild('text_prop_after').text = nextProp ? propValue(nextProp) : '';
  }

  /** Shows the next head frame that can be reached. If there is none, shows the one that the player wears. */
  private showFrame(nextStage: Stage | undefined): void {
    const { view } = this;
    const stages = TemplateReader.getTemplateArray('Reputation');
    const goal = nextStage ? stages.find((stage) => stage.id > this.stageId && stage.rewards) : undefined;
    const frame = goal ? frameOf(goal) : PlayerHeadFrameLogic.inst.m_nCurID;
    const hasNoFrame = !frame;
    view.setPage('c_nohave', hasNoFrame);
    PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_frame'), frame);
    view.getChild('text_unlock').text = goal
      ? TemplateReader.getLanguageById2(NEXT_FRAME_TEXT, goal.lv)
      : TemplateReader.getLanguageById(OWN_FRAME_TEXT);
  }

  /**
   * Shows the cost of the next reputation stage, and red dots on the buttons if the player can pay it. After a change of
   * his items only this is drawn again, because the experience bar may still be moving.
   */
  protected override belongingsChanged(): void {
    const { view } = this;
    const nextStage = stageAt(this.stageId + 1);
    if (nextStage) {
      const label = view.getChild('com_cost');
      const loader = label.getChild('icon');
      loader.component ??= UiPackage.createComponent('Common/Com_Slot_Default')!;
      ComSlot.setComSlot(loader.component, nextStage.cost, false).setOnClick(false);
      // A tap on the picture must reach the label, which shows where to get the item.
      loader.component.touchable = false;
      label.title = ComFunConfig.frameColorCurrItem2(nextStage.cost);
    }

    const isAffordable = ReputationLogic.isShowRedDot();
    view.getChild('btn_Evolution_ltx').showRedPoint(isAffordable, UPGRADE_DOT);
    view.getChild('btn_OneKeyEvolution_ltx').showRedPoint(isAffordable, UPGRADE_DOT);
  }

  /** The experience from the start of the player's level to the next level. */
  getMaxExp(): number {
    return reputationSpan(TemplateReader.getTemplateArray('Reputation'), ReputationLogic.inst.m_nLv);
  }

  // Raising the reputation

  /** Pays for the next reputation stage. Returns false if there is none, or if the player can't pay. */
  sendLevelup(): boolean {
    const nextStage = stageAt(this.stageId + 1);
    if (!nextStage || !payOrSource(nextStage.cost)) return false;
    ReputationLogic.sendUpgradePrestige();
    return true;
  }

  onClickLevelUp(): void {
    this.stopAutoLevelup();
    this.sendLevelup();
  }

  onClickAutoLevelUp(): void {
    if (!this.auto.running) this.starAutoLevelup();
  }

  starAutoLevelup(): void {
    this.auto.start();
  }

  stopAutoLevelup(): void {
    this.auto.stop();
  }

  onClickCost(): void {
    const nextStage = stageAt(this.stageId + 1);
    if (nextStage) showSource(nextStage.cost, false);
  }

  /**
   * Called when the player has paid for more reputation, or without `change` when it was only requested again. Shows what
   * he has gained if he has reached a new stage.
   */
  private eventReputationUpdate(change?: ReputationChange): void {
    // The bar can't move without the old level, which the server may not have sent yet.
    if (change?.lastLV) {
      this.drawAllButBar();
      this.moveBar(change);
    } else this.update();
    if (!change) return;

    const lastStage = ReputationLogic.getTemplateID(change.lastLV, change.lastExp);
    const newStage = ReputationLogic.getTemplateID(change.curLV, change.curExp);
    if (newStage <= lastStage) return;
    const isNewLevel = change.curLV > change.lastLV;
    // Automatic payments end at each new level.
    if (isNewLevel) this.stopAutoLevelup();
    const unlocksFrame = !!stageAt(newStage)?.rewards;
    if (unlocksFrame)
      timer.once(UNLOCK_WINDOW_AFTER_MS, this, () =>
        openPanel(PanelManageIdx.REPUTATION_UNLOCK, { lastTemID: lastStage, curTemID: newStage }),
      );
    else this.showAttrUpdate(newStage, lastStage);
  }

  /** Moves the bar from the old experience to the new one, or to its end if the player has reached a new level. */
  private moveBar({ lastLV, lastExp, curLV, curExp }: ReputationChange): void {
    const isNewLevel = curLV > lastLV;
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    const goal = isNewLevel ? bar.max : curExp;
    bar.value = lastExp;
    bar.tweenValue(goal, BAR_ANIMATION_MS);
    this.writeBar(lastLV, goal);
    // The new level appears when the bar is full.
    if (isNewLevel) timer.once(REDRAW_AFTER_MS, this, this.update);
  }

  /** Shows what the new stage adds to the attributes, as floating texts. */
  showAttrUpdate(curTemID: number, lastTemID: number): void {
    floatLines(propChanges(readProps(stageAt(lastTemID)?.prop), readProps(stageAt(curTemID)?.prop)));
  }
}
