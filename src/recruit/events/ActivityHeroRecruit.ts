import { sendGetReward } from '../../activity/claims';
import { getActivityGodRecruitHeroIDs } from '../../activity/featured';
import { sendActivityChangeHeroReq } from '../../activity/gameRequests';
import {
  getInevitableHeroSSValue,
  getInevitableHeroSSSValue,
  getHerorecuitInevitableSSSHeroValue,
  getMinSssRecuitLv,
} from '../guarantees';
import { explain } from '../../core/explain';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../../activity/ActivityItemInfo';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { drawDayBox } from '../../activity/offerCard';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { isLimitedHeroInSenior } from '../limitedHero';
import { HeroFigure, placeFigure } from '../HeroFigure';
import { PubData } from '../PubData';
import { PubTab } from '../PubTab';
import { gradeColor } from '../gradeColor';
import { ActivityHeroRecruitLogic } from './ActivityHeroRecruitLogic';
import { HeroShop } from './ActivityHeroRecruitShopData';
import { challengesOf, featuredHero, rewardsFor } from './callOfHeroes';
import { ALSO_WON_TEXT, recordTexts, rollRecords } from './rollRecords';

const TO_GO_TEXT = 713051;
/** Number of recorded prizes that fit into the list. */
const SHOWN_RECORDS = 6;

/** Pages of the controller `c_tab`: whether players have won prizes. */
enum Records {
  LISTED,
  NONE,
}

/** Pages of the controller `c_style` of a reward: each has a bar of its own, because the first one is shorter. */
enum Step {
  FIRST,
  FURTHER,
}

/** Number of claimed rewards that stay visible before the first unclaimed one. */
const CLAIMED_IN_VIEW = 4;
const ABOUT_TEXT = 9900218;
const ABOUT_IN_SENIOR_TEXT = 9900155;

/**
 * Window of an event for one hero. Draws from the pool that contains him (`goToPool`) bring rewards, and shops offer
 * items for him. `refresh` draws the window, also when the animated figure of the hero has been loaded.
 */
export class ActivityHeroRecruit extends ActivityWindow<'RecruitLimitedTime/HeroRecruit'> {
  private readonly figure: HeroFigure;

  constructor() {
    super('RecruitLimitedTime/HeroRecruit', [GameEventType.PUB_UPDATE, GameEventType.SKELETON_TEMPLET_COMPLETE]);
    const { view, binding } = this;
    this.figure = new HeroFigure(view.getChild('btn_hero').getChild('com_hero').getChild('lod_hero'), arrangeFigure);
    view.getChild('bnt_jump').onClick(this, this.goToPool);
    view.getChild('btn_change').onClick(this, () => sendActivityChangeHeroReq());
    view.getChild('btn_hero').onClick(this, () => openPanel(P.HERO_SHARE, { id: this.figure.hero, isMax: true }));
    const helpButton = view.getChild('btn_help');
    helpButton.onClick(this, () => explain(isLimitedHeroInSenior() ? ABOUT_IN_SENIOR_TEXT : ABOUT_TEXT, helpButton));
    const openShop = (type: HeroShop) =>
      openPanel(P.ACTIVITY_HERO_RECRUIT_SHOP, { activityId: binding.m_activityId, type });
    view
      .getChild('btn_tab1')
      .onClick(this, () => openPanel(P.ACTIVITY_HERO_RECRUIT_CHALLENGE, { activityId: binding.m_activityId }));
    view.getChild('btn_tab2').onClick(this, () => openShop(HeroShop.EXCHANGES));
    view.getChild('btn_tab3').onClick(this, () => openShop(HeroShop.GIFTS));
  }

  /** Shows the hero, the rewards for draws, and the prizes that players have won. */
  refresh(activity: ActivityInfo): void {
    this.showHero();
    this.showDrawRewards(activity);

    // Red dots mark the battles and the two shops if something waits there, or if the player has not seen the exchanges
    // yet.
    const { view } = this;
    const gifts = TemplateReader.getTemplateArray('HeroRecruitShop').filter(({ type }) => type === HeroShop.GIFTS);
    const canClaimGift = gifts.some(({ id }) => activity.mapItem.get(id)?.status === CLAIMABLE);
    view.getChild('btn_tab1').showRedPoint(challengesOf(activity).left > 0);
    const { isFirstIn: hasSeenExchanges } = ActivityHeroRecruitLogic;
    view.getChild('btn_tab2').showRedPoint(!hasSeenExchanges);
    view.getChild('btn_tab3').showRedPoint(canClaimGift);

    const hasOtherHeroes = getActivityGodRecruitHeroIDs().length > 1;
    view.getChild('btn_change').visible = hasOtherHeroes;
    view.getChild('text_desc').text = guaranteeText();
    const records = recordTexts(activity.resultInfo.aryRecord, ALSO_WON_TEXT);
    view.setPage('c_tab', records.length ? Records.LISTED : Records.NONE);
    rollRecords(this, view.getChild('lst_info'), records, SHOWN_RECORDS);
  }

  /** Shows the event's hero. */
  private showHero(): void {
    const hero = featuredHero();
    if (!hero) return;
    const heroArea = this.view.getChild('btn_hero');
    heroArea.getChild('text_name').text = hero.name;
    heroArea.getChild('text_name').color = gradeColor(hero.potential);
    heroArea.getChild('text_story').text = hero.Desc;
    ComFunConfig.getzZICON(heroArea.getChild('log_quality'), hero.potential);
    heroArea.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(hero.potential);
    this.figure.show(hero.id);
  }

  /** Lists the rewards for numbers of draws (steps), and says how many draws are left until the next one. */
  private showDrawRewards({ activityId, mapItem }: ActivityInfo): void {
    const steps = TemplateReader.getTemplateArray('HeroRecruit');
    // Every step has the number of draws as its progress.
    const draws = mapItem.get(steps.at(-1)!.id)?.proc ?? '0';
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.DRAWS, draws);
    const nextStep = steps.find(({ num }) => num > Number(draws));
    this.view.getChild('lbl_tips').text = nextStep
      ? TemplateReader.getLanguageById2(TO_GO_TEXT, nextStep.num - Number(draws))
      : '';

    const list = this.view.getChild('lst_rewards');
    const boxes = steps.map(({ id, num, rewards }) => ({
      title: TemplateReader.getLanguageById2(Text.DRAWS, num),
      rewards: rewardsFor(rewards),
      status: mapItem.get(id)?.status ?? WAITING,
    }));
    list.itemRenderer = (index: number, row: UiOf<'RecruitLimitedTime/call_step'>) => {
      const { id, num: goal } = steps[index];
      drawDayBox(row.getChild('btn_item'), boxes[index], () => sendGetReward(activityId, id));

      // The bar leads from the previous reward to this one.
      const isFirst = index === 0;
      row.setPage('c_style', isFirst ? Step.FIRST : Step.FURTHER);
      const bar = row.getChild(isFirst ? 'bar_item1' : 'bar_item2');
      const start = isFirst ? 0 : steps[index - 1].num;
      bar.max = goal - start;
      bar.value = boxes[index].status === WAITING ? Number(draws) - start : bar.max;
    };
    list.numItems = steps.length;

    // Scrolls to the first reward that is not claimed yet. Some of the claimed ones before it stay visible.
    const firstUnclaimed = boxes.findIndex(({ status }) => status !== CLAIMED);
    const claimedBefore = firstUnclaimed < 0 ? boxes.length : firstUnclaimed;
    list.scrollToView(Math.max(claimedBefore - CLAIMED_IN_VIEW, 0));
  }

  /** Opens the tavern at the pool from which the hero can be drawn. */
  private goToPool(): void {
    // Cancels the event windows that have not opened yet after the login.
    ManageBasis.PopPanelLogic.stopPopPanel();
    // His own pool has a tab of the tavern, which is named by the id of this event.
    openPanel(P.PUB_DLG, { tab: isLimitedHeroInSenior() ? PubTab.Senior : this.binding.m_activityId });
  }

  override onHide(): void {
    super.onHide();
    this.figure.remove();
  }
}

function arrangeFigure(figure: Skeleton, hero: number): void {
  const placement = TemplateReader.getTemplateById(TemplateReader.HERO_RECRUIT, hero);
  placeFigure(figure, placement?.act_sc_xy, placement?.act_dev_xy);
}

/**
 * Text with the number of draws until a hero of the best available grade is guaranteed, in the pool that contains the
 * featured hero.
 */
function guaranteeText(): string {
  const data = PubData.current;
  if (!isLimitedHeroInSenior())
    return TemplateReader.getLanguageById2(Text.CERTAIN_BEST_IN, getHerorecuitInevitableSSSHeroValue());
  const hasSssHeroes = data.recuitLv >= getMinSssRecuitLv();
  return hasSssHeroes
    ? TemplateReader.getLanguageById2(Text.CERTAIN_SSS_IN, getInevitableHeroSSSValue())
    : TemplateReader.getLanguageById2(Text.CERTAIN_SS_IN, getInevitableHeroSSValue());
}
