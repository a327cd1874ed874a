import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityWindow } from '../ActivityWindow';
import { type RowState, rowStates } from '../rowStates';

const PRICE_TEXT = 108281;
const MORE_TO_PAY_TEXT = 108587;
const FIRST_STEP_ID = 1;
/** Each step has a tab. The controller `cPayfirst` has the index of the selected tab. */
const TABS = ['btn_tab0', 'btn_tab1', 'btn_tab2'] as const;
const FIRST_TAB = 0;

/**
 * Rewards for the total amount that a player has paid. Each step (an amount to be paid) has a tab and brings a hero.
 * The button claims the reward of the selected step, or leads to the recharge window.
 */
export class ActivityPayFirst extends ActivityWindow<'PayFirst/PayFirst'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesIntoButton = true;

  constructor() {
    super('PayFirst/PayFirst');
    const { view } = this;
    view.getController('cPayfirst').on('change', this, () => this.binding.refreshView());
    view.getChild('btn_ok').onClick(this, this.onClickOK);
    view.getChild('com_place').getChild('btn_hero').onClick(this, this.onClickViewHero);
  }

  /** Opens the window with the tab of one step (amount to be paid). `record.param` can request a step by its index. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const { param = '' } = record ?? {};
    const isAnyStep = param === '' || Number(param) < 0;
    const requestedStep = isAnyStep ? null : Number(param);
    // Leaves the tab of an earlier visit. The right one is known only after `super.onDisplay` has found the activity.
    this.view.setPage('cPayfirst', FIRST_TAB);
    if (!super.onDisplay(record)) return false;
    const stepToShow = this.stepToShow(requestedStep);
    const isFirstTab = !stepToShow;
    if (!isFirstTab) this.view.setPage('cPayfirst', stepToShow);
    return true;
  }

  /**
   * Index of the step to show when the window opens: the requested step, the first step with a reward to claim, or the
   * first step that is not reached yet. Players who have not reached any step always see the first step.
   */
  private stepToShow(requestedStep: number | null): number {
    const steps = stepsOf(this.binding.activity!);
    const hasReachedNone = steps[0]?.status === WAITING;
    if (hasReachedNone) return 0;
    if (requestedStep !== null) return requestedStep;
    const firstWith = (wanted: number) => steps.findIndex(({ status }) => status === wanted);
    return [firstWith(CLAIMABLE), firstWith(WAITING), steps.length - 1].find((index) => index >= 0) ?? 0;
  }

  /**
   * Called when the window opens and after each change: draws the selected step: the amount that is still to be paid,
   * the rewards and the hero.
   */
  refresh(activity: ActivityInfo): void {
    const { view, step } = this;
    if (!step) return;

    const steps = stepsOf(activity);
    const hasReachedFirstStep = steps[0].status !== WAITING;
    view.setPage('c_show', hasReachedFirstStep);
    const paysWithColourGold = CharData.isColorGoldSwitch();
    view.setPage('c_czbuy', paysWithColourGold);
    view.setPage('c_btn', step.status === CLAIMED);

    // The button claims the rewards of a reached step, and otherwise leads to the payment.
    const isClaimable = step.status === CLAIMABLE;
    const { jump_name2: titleForColourGold } = activity.temActivityDefine;
    const payTitle = (paysWithColourGold && titleForColourGold) || TemplateReader.getLanguageById(Text.PAY);
    const button = view.getChild('btn_ok');
    button.text = isClaimable ? TemplateReader.getLanguageById(Text.CLAIM) : payTitle;
    button.showRedPoint(isClaimable);

    const missingAmount = step.goal - step.count;
    view.getChild('text_num').text =
      missingAmount > 0 ? TemplateReader.getLanguageById2(MORE_TO_PAY_TEXT, amountText(missingAmount)) : '';
    this.drawRewards(step);
    this.drawHero(Number(step.row.heroid));
    view.getChild('com_place').getChild('lod_banner').url = ResConfig.getActivityOpenBg(String(step.row.png));

    // A tab for each step, with the amount to be paid.
    TABS.forEach((name, at) => {
      const tab = view.getChild(name);
      tab.visible = at < steps.length;
      tab.text = TemplateReader.getLanguageById2(PRICE_TEXT, steps[at]?.goal ?? 0);
      tab.showRedPoint(steps[at]?.status === CLAIMABLE);
    });
  }

  /** The step of the selected tab. */
  private get step(): RowState | undefined {
    const { activity } = this.binding;
    return activity ? stepsOf(activity)[this.view.getController('cPayfirst').selectedIndex] : undefined;
  }

  /** Draws the rewards of a step, which gleam. The reward with the hero has its own place. */
  private drawRewards({ id, row }: RowState): void {
    const heroReward = String(row.rewards_hero);
    const heroSlot = this.view.getChild('com_slot_hero');
    ComSlot.setComSlot(heroSlot, heroReward).setOnClick(false).showSecondAniSlot(true);
    heroSlot.offAll(this);
    heroSlot.onClick(this, this.onClickSlot, [heroReward]);

    // While an app store reviews the game, the first step has an additional gift.
    const extraGift =
      GameConfig.iosVerify && id === FIRST_STEP_ID ? TemplateReader.getGameConfig(Setting.FIRST_GIFT_IN_REVIEW) : '';
    const rewards = [...splitList(LegionLogic.screenRewardByLegion(String(row.rewards))), ...splitList(extraGift)];
    const list = this.view.getChild('lst_item2');
    list.setRenderer(this, (index: number, slot: UiComponent) =>
      ComSlot.setComSlot(slot, rewards[index]).showSecondAniSlot(true),
    );
    list.numItems = rewards.length;
  }

  private drawHero(heroId: number): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    const place = this.view.getChild('com_place');
    ComFunConfig.createHeroSpineAni(place.getChild('spine'), null, heroId);
    place.getChild('lod_halo').url = hero ? ResConfig.getHeroHaloUrl(hero.potential) : '';
    ComFunConfig.getzZICON(place.getChild('lod_lv'), hero?.potential ?? 0);
    place.getChild('text_name').text = hero?.name ?? '';
  }

  private onClickViewHero(): void {
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: Number(this.step?.row.heroid) });
  }

  /** Claims the reward of the selected step, or opens the recharge window if the player has not paid enough. */
  private onClickOK(): void {
    const { step, binding } = this;
    if (step?.status === CLAIMABLE) sendGetReward(binding.m_activityId, step.id);
    else if (step?.status === WAITING) {
      ManageBasis.PopPanelLogic.stopPopPanel();
      openPanel(PanelManageIdx.RECHARGE_DLG);
    }
  }

  /** Describes the reward with the hero. A box ("usable" item) shows its possible contents. */
  private onClickSlot(reward: string): void {
    const [type, id, count] = reward.split(':').map(Number);
    const isBox = Number(itemRow(id)?.type) === GameDataConfig.ITEM_TYPE_USE;
    if (isBox) openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { boxID: id });
    else ComSlot.ShowItemInfo(type, id, count);
  }
}

/** The Spanish version also shows cents. */
const amountText = (money: number) =>
  GameConfig.language === GameConfig.LanguageVersion_ES_ES ? money.toFixed(2) : String(Math.ceil(money));

/** The steps (amounts to be paid) that the server has sent. Some servers have fewer steps than the table. */
function stepsOf(activity: ActivityInfo): RowState[] {
  const steps = rowStates(activity);
  const sentSteps = steps.filter(({ id }) => activity.mapItem.has(id));
  return sentSteps.length ? sentSteps : steps;
}
