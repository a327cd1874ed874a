import { sendGetReward } from '../claims';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { type PanelManageIdx as Panel, PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { starCardActivity } from '../activityDots';
import type { ActivityInfo } from '../ActivityInfo';
import { WAITING } from '../ActivityItemInfo';
import { ActivityWindow } from '../ActivityWindow';
import { showTroop } from '../showTroop';
import { featuredTarget, type StarCard, starCardsOf } from '../starCards';
import { skillOf, type StarSkill } from '../starSkills';
import { drawSaleButton, drawStateButton } from '../stateButton';
import { timeLeft } from '../timeLeft';

const RAISE_FIRST_TEXT = 110157;
const RECRUIT_FIRST_TEXT = 110158;
const NEW_SKILL_TEXT = 110136;
const TROOP_SKILL_TEXT = 110340;
/** The first star that brings a new skill. */
const FIRST_SKILL_STAR = 1;
/** Value of `type` for the window of heroes and troops: shows the heroes. */
const HEROES = 0;
/** Page of the controller `c_cost`. The pages behind it belong to the three statuses of the paid gift. */
const GIFT_LOCKED = 0;

/**
 * Star cards: gifts for the stars (upgrades) of the hero or troop type that the recruitment event features. Each star
 * has a free gift and one for money. Both are locked until the player has reached the star. A card also shows the skill
 * that the star brings.
 */
export class ActivityLimitedTimeGift extends ActivityWindow<'Activity/StarCard'> {
  constructor() {
    super('Activity/StarCard', [GameEventType.RECHARGE_UPDATA]);
    const place = this.view.getChild('com_place');
    place.getChild('lod_bg').url = ResConfig.getDialogBg('tavern');
    place.getChild('btn_hero').onClick(this, () => {
      const { id, isHero } = featuredTarget();
      if (isHero) openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: id, type: HEROES });
      else showTroop(id);
    });
    place.getChild('btn_move').onClick(this, this.onClickJumpActivity);
  }

  /** The window has no activity of its own: it shows the star cards of the event that is running. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    const tab = starCardActivity()?.activityId ?? 0;
    if (!super.onDisplay(Object.assign(new ComPublicData(), { tab, isPanelBack: !!record?.isBack() }))) return false;
    // A tap beside the window must not close it.
    this.setMaskClick(false);
    return true;
  }

  /**
   * Called when the window opens and after each change: draws the featured hero or troop type, and a card for each
   * star.
   */
  refresh(activity: ActivityInfo): void {
    this.updateTargetInfo();
    this.view.getChild('com_place').getChild('btn_move').text = activity.temActivityDefine.name;
    const cards = starCardsOf(activity);
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/StarCard.lst_item_item'>) =>
      this.drawCard(item, cards[index], activity.activityId),
    );
    list.numItems = cards.length;
  }

  /** Shows the hero or troop type whose stars bring the gifts. */
  private updateTargetInfo(): void {
    const { id, isHero } = featuredTarget();
    const place = this.view.getChild('com_place');
    const hero = isHero ? TemplateReader.getTemplateById(TemplateReader.HERO, id) : undefined;
    const troop = isHero ? undefined : TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    place.getChild('text_name').text = hero?.name ?? troop?.name ?? '';
    ComFunConfig.getzZICON(place.getChild('lod_quality'), Number(hero?.potential ?? troop?.quality));
    ComFunConfig.createHeroSpineAni(place.getChild('lod_hero'), null, id);
  }

  /** Draws the free gift for a star, and the gift that costs money. */
  private drawCard(item: UiOf<'Activity/StarCard.lst_item_item'>, card: StarCard, activityId: number): void {
    const { free, paid, star, status, rewards } = card;
    // The player has not reached the star. Gifts that can be claimed or were claimed stay unlocked when the event
    // features another hero.
    const isLocked = status.free === WAITING && status.paid === WAITING;
    item.name = `card_${star}`;
    item.setPage('c_free', status.free);
    // The pages behind `GIFT_LOCKED` belong to the statuses of the paid gift, which are numbered from 0.
    item.setPage('c_cost', isLocked ? GIFT_LOCKED : GIFT_LOCKED + 1 + status.paid);
    item.getChild('star').setPage('c_star', star);
    this.drawStarSkill(item, card);

    // The card with star 0 is for recruiting the hero or troop type.
    const isForRecruiting = !star;
    const explainLock = () => prompt(isForRecruiting ? RECRUIT_FIRST_TEXT : RAISE_FIRST_TEXT);
    ComSlot.setComSlot(item.getChild('btn_itemfree'), rewards.free);
    drawStateButton(
      item.getChild('btn_free'),
      status.free,
      { title: TemplateReader.getLanguageById(Text.NOT_REACHED), go: explainLock },
      () => sendGetReward(activityId, free.id),
    );

    fillRewards(item.getChild('lst_itemcost'), rewards.paid);
    const buyButton = item.getChild('btn_cost');
    const order = { product: paid.rechargeid, ext: `${activityId}_${paid.id}` };
    drawSaleButton(buyButton, status.paid, order, () => sendGetReward(activityId, paid.id));
    if (!isLocked) return;
    // Replaces the purchase: a tap only says why the gift is locked.
    buyButton.offAll(buyButton);
    buyButton.onClick(buyButton, explainLock);
  }

  /** Shows the skill that the hero or troop type gets with a star. Some stars bring no skill. */
  private drawStarSkill(item: UiOf<'Activity/StarCard.lst_item_item'>, card: StarCard): void {
    const { id, isHero } = featuredTarget();
    const kind = isHero ? GameDataConfig.COST_TYPE_HERO : GameDataConfig.COST_TYPE_ARMY;
    ComSlot.setComSlot(item.getChild('btn_hero'), `${kind}:${id}:0`, false);

    const skill = skillOf(card);
    const skillSlot = item.getChild('btn_slotskill');
    skillSlot.visible = !!skill;
    if (skill) ComSlot.setComSlot(skillSlot, skill.entry, false);

    // An awakened skill is shown next to the skill that it improves.
    const formerSlot = item.getChild('btn_slotformer');
    formerSlot.visible = !!skill?.former;
    if (skill?.former) ComSlot.setComSlot(formerSlot, skill.former, false);
    item.getChild('text_name').text = skill?.name ?? '';
    item.getChild('text_mon').text = skill ? labelOf(skill, card.star) : '';
  }

  /** Called every second. */
  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_place').getChild('text_time').text = timeLeft(activity);
  }

  /** Leads to the event where the player gets the featured hero or troop type. */
  private onClickJumpActivity(): void {
    const { activity } = this.binding;
    this.closeInterface();
    if (activity) openPanel(activity.panel as Panel, { tab: activity.activityId });
  }
}

/** Label beside the skill that a star brings. Among the skills of heroes, only the first new one has a label. */
function labelOf({ isTroops }: StarSkill, star: number): string {
  if (isTroops) return TemplateReader.getLanguageById(TROOP_SKILL_TEXT);
  // Text 0 is empty.
  return TemplateReader.getLanguageById(star === FIRST_SKILL_STAR ? NEW_SKILL_TEXT : 0);
}
