import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameConfig } from '../../core/GameConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { itemRow } from '../../items/itemRow';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityWindow } from '../ActivityWindow';
import { type RowState, rowStates } from '../rowStates';

const PRICE_TEXT = 108281;
const MORE_TO_PAY_TEXT = 108587;
const FIRST_STEP = 1;
const TABS = ['btn_tab0', 'btn_tab1', 'btn_tab2'] as const;

/** The Spanish version also shows cents. */
const amountText = (money: number) =>
  GameConfig.language === GameConfig.LanguageVersion_ES_ES ? money.toFixed(2) : String(Math.ceil(money));

/** The steps (amounts to be paid) that the server has sent. Some servers have fewer steps than the table. */
function stepsOf(activity: ActivityInfo): RowState[] {
  const steps = rowStates(activity);
  const sentSteps = steps.filter(({ id }) => activity.mapItem.has(id));
  return sentSteps.length ? sentSteps : steps;
}

/** Rewards for the total amount that a player has paid. Each step (an amount to be paid) brings a hero. */
export class ActivityPayFirst extends ActivityWindow<'PayFirst/PayFirst'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesIntoButton = true;
  private wanted: number | null = null;

  constructor() {
    super('PayFirst/PayFirst');
    const { view } = this;
    view.getController('cPayfirst').on('change', this, () => this.binding.update());
    view.getChild('com_place').getChild('lod_bg').url = ResConfig.getDialogBg('treasury');
    view.getChild('btn_ok').onClick(this, this.onClickOK);
    view.getChild('com_place').getChild('btn_hero').onClick(this, this.onClickViewHero);
  }

  /** `record.param` can name the step to show. Otherwise `firstStep` chooses it. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const { param = '' } = record ?? {};
    this.wanted = param === '' || Number(param) < 0 ? null : Number(param);
    this.view.setPage('cPayfirst', 0);
    if (!super.onDisplay(record)) return false;
    const page = this.firstStep();
    if (page) this.view.setPage('cPayfirst', page);
    return true;
  }

  private get step(): RowState | undefined {
    const { activity } = this.binding;
    return activity ? stepsOf(activity)[this.view.getController('cPayfirst').selectedIndex] : undefined;
  }

  /** Index of the step to show. Players who have not paid anything always see the first step. */
  private firstStep(): number {
    const steps = stepsOf(this.binding.activity!);
    if (steps[0]?.status === WAITING) return 0;
    if (this.wanted !== null) return this.wanted;
    const [claimable, open] = [CLAIMABLE, WAITING].map((wanted) => steps.findIndex(({ status }) => status === wanted));
    return [claimable, open, steps.length - 1].find((at) => at >= 0) ?? 0;
  }

  refresh(activity: ActivityInfo): void {
    const { view, step } = this;
    if (!step) return;
    const { row, status, goal, count } = step;
    const steps = stepsOf(activity);
    const forGold = CharData.isColorGoldSwitch();
    view.setPage('c_show', steps[0].status === WAITING ? 0 : 1);
    view.setPage('c_czbuy', forGold);
    view.setPage('c_btn', status === CLAIMED);
    const { jump_name2: goldTitle } = activity.temActivityDefine;
    const button = view.getChild('btn_ok');
    button.text =
      status === CLAIMABLE
        ? TemplateReader.getLanguageById(Text.CLAIM)
        : (forGold && goldTitle) || TemplateReader.getLanguageById(Text.PAY);
    button.showRedPoint(status === CLAIMABLE);
    view.getChild('text_num').text =
      goal > count ? TemplateReader.getLanguageById2(MORE_TO_PAY_TEXT, amountText(goal - count)) : '';
    const box = view.getChild('com_slot_hero');
    ComSlot.setComSlot(box, String(row.rewards_hero)).setOnClick(false);
    box.offAll(this);
    box.onClick(this, this.onClickSlot, [String(row.rewards_hero)]);
    const extra =
      GameConfig.iosVerify && step.id === FIRST_STEP ? TemplateReader.getGameConfig(Setting.FIRST_GIFT_IN_REVIEW) : '';
    const rewards = [LegionLogic.screenRewardByLegion(String(row.rewards)), extra].filter(Boolean).join(',');
    fillRewards(view.getChild('lst_item2'), rewards);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, Number(row.heroid));
    const place = view.getChild('com_place');
    ComFunConfig.createHeroSpineAni(place.getChild('spine'), null, Number(row.heroid));
    ComFunConfig.getzZICON(place.getChild('lod_lv'), hero?.potential ?? 0);
    place.getChild('text_name').text = hero?.name ?? '';
    TABS.forEach((name, at) => {
      const tab = view.getChild(name);
      tab.visible = at < steps.length;
      tab.text = TemplateReader.getLanguageById2(PRICE_TEXT, steps[at]?.goal ?? 0);
      tab.showRedPoint(steps[at]?.status === CLAIMABLE);
    });
  }

  private onClickViewHero(): void {
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: Number(this.step?.row.heroid) });
  }

  private onClickOK(): void {
    const { step, binding } = this;
    if (step?.status === CLAIMABLE) ActivityLogic.sendGetReward(binding.m_activityId, step.id);
    else if (step?.status === WAITING) {
      ManageBasis.PopPanelLogic?.stopPopPanel();
      openPanel(PanelManageIdx.RECHARGE_DLG, { tab: 0 });
    }
  }

  private onClickSlot(reward: string): void {
    const [type, id, count] = reward.split(':').map(Number);
    if (Number(itemRow(id)?.type) === GameDataConfig.ITEM_TYPE_USE)
      openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { boxID: id });
    else ComSlot.ShowItemInfo(type, id, count);
  }
}
