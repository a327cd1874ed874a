import { explain } from '../../core/explain';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../../activity/ActivityItemInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { drawDayBoxes } from '../../activity/offerCard';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { Skeleton } from '../../engine/Skeleton';
import { SkeletonTemplet } from '../../ui/framework/SkeletonTemplet';
import { isLimitedHeroInSenior } from '../limitedHero';
import { placeFigure } from '../placeFigure';
import { PubData } from '../PubData';
import { ActivityHeroRecruitLogic } from './ActivityHeroRecruitLogic';
import { challengesOf, featuredHero, rewardsFor } from './callOfHeroes';
import { rollRecords } from './rollRecords';
import { ALSO_WON_TEXT, recordTexts } from './wheel';

const TO_GO_TEXT = 713051;
const SHOWN_RECORDS = 6;
const GIFTS = 2;
/** Number of claimed rewards that stay visible before the first unclaimed one. */
const CLAIMED_IN_VIEW = 4;
const ABOUT_TEXT = 9900218;
const ABOUT_IN_SENIOR_TEXT = 9900155;

/** Window of an event for one hero. Draws in his pool bring rewards, and shops offer items for him. */
export class ActivityHeroRecruit extends ActivityWindow<'RecruitLimitedTime/HeroRecruit'> {
  private figure: Skeleton | null = null;
  private shownHero = 0;

  constructor() {
    super('RecruitLimitedTime/HeroRecruit', [GameEventType.PUB_UPDATE, GameEventType.SKELETON_TEMPLET_COMPLETE]);
    const { view, binding } = this;
    view.getChild('bnt_jump').onClick(this, () => {
      ManageBasis.PopPanelLogic.stopPopPanel();
      openPanel(P.PUB_DLG, { tab: isLimitedHeroInSenior() ? 0 : binding.m_activityId });
    });
    view.getChild('btn_change').onClick(this, () => ActivityLogic.sendActivityChangeHeroReq());
    view
      .getChild('btn_hero')
      .onClick(this, () => openPanel(P.HERO_SHARE, { id: this.shownHero, shareType: 1, isMax: true }));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(isLimitedHeroInSenior() ? ABOUT_IN_SENIOR_TEXT : ABOUT_TEXT, help));
    const shop = (type: number) => () =>
      openPanel(P.ACTIVITY_HERO_RECRUIT_SHOP, { activityId: binding.m_activityId, type });
    view
      .getChild('btn_tab1')
      .onClick(this, () => openPanel(P.ACTIVITY_HERO_RECRUIT_CHALLENGE, { activityId: binding.m_activityId }));
    view.getChild('btn_tab2').onClick(this, shop(1));
    view.getChild('btn_tab3').onClick(this, shop(2));
  }

  override onHide(): void {
    super.onHide();
    this.dropFigure();
  }

  refresh(activity: ActivityInfo): void {
    this.showHero();
    this.showSteps(activity);
    const { view } = this;
    view.getChild('btn_tab1').showRedPoint(challengesOf(activity).left > 0);
    view.getChild('btn_tab2').showRedPoint(!ActivityHeroRecruitLogic.isFirstIn);
    view
      .getChild('btn_tab3')
      .showRedPoint(
        TemplateReader.getTemplateArray('HeroRecruitShop').some(
          ({ id, type }) => type === GIFTS && activity.mapItem.get(id)?.status === CLAIMABLE,
        ),
      );
    view.getChild('btn_change').visible = ActivityLogic.getActivityGodRecruitHeroIDs().length > 1;
    view.getChild('text_desc').text = nextCertain();
    const records = recordTexts(activity.resultInfo.aryRecord, ALSO_WON_TEXT);
    view.setPage('c_tab', records.length ? 0 : 1);
    rollRecords(this, view.getChild('lst_info'), records, SHOWN_RECORDS);
  }

  private showSteps({ activityId, mapItem }: ActivityInfo): void {
    const steps = TemplateReader.getTemplateArray('HeroRecruit');
    const draws = mapItem.get(steps.at(-1)!.id)?.proc ?? '0';
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.DRAWS, draws);
    const next = steps.find(({ num }) => num > Number(draws));
    this.view.getChild('lbl_tips').text = next
      ? TemplateReader.getLanguageById2(TO_GO_TEXT, next.num - Number(draws))
      : '';
    const list = this.view.getChild('lst_rewards');
    drawDayBoxes(
      list,
      steps.map(({ id, num, rewards }) => ({
        title: TemplateReader.getLanguageById2(Text.DRAWS, num),
        rewards: rewardsFor(rewards),
        status: mapItem.get(id)?.status ?? WAITING,
      })),
      (index) => ActivityLogic.sendGetReward(activityId, steps[index].id),
    );
    const open = steps.findIndex(({ id }) => mapItem.get(id)?.status !== CLAIMED);
    list.scrollToView(Math.max((open < 0 ? steps.length : open) - CLAIMED_IN_VIEW, 0));
  }

  private showHero(): void {
    const hero = featuredHero();
    if (!hero) return;
    const place = this.view.getChild('btn_hero');
    place.getChild('text_name').text = hero.name;
    place.getChild('text_name').color = ResConfig.getTxtQulityColor(hero.potential + 1);
    ComFunConfig.getzZICON(place.getChild('log_quality'), hero.potential);
    if (this.shownHero !== hero.id) this.dropFigure();
    this.shownHero = hero.id;
    this.figure ??= SkeletonTemplet.inst.createSkeleton(hero.id);
    if (!this.figure || this.figure.parent) return;
    const placement = TemplateReader.getTemplateById(TemplateReader.HERO_RECRUIT, hero.id);
    placeFigure(this.figure, placement?.act_sc_xy, placement?.act_dev_xy);
    place.getChild('com_hero').getChild('lod_hero').node.addChild(this.figure);
    this.figure.play(0, true);
  }

  private dropFigure(): void {
    this.figure?.destroy();
    this.figure = null;
  }
}

/**
 * Text with the number of draws until a hero of the best available grade is guaranteed, in the pool that contains the
 * featured hero.
 */
function nextCertain(): string {
  const data = PubData.current;
  if (!isLimitedHeroInSenior())
    return TemplateReader.getLanguageById2(Text.CERTAIN_BEST_IN, data.getHerorecuitInevitableSSSHeroValue());
  return data.recuitLv >= data.getMinSssRecuitLv()
    ? TemplateReader.getLanguageById2(Text.CERTAIN_SSS_IN, data.getInevitableHeroSSSValue())
    : TemplateReader.getLanguageById2(Text.CERTAIN_SS_IN, data.getInevitableHeroSSValue());
}
