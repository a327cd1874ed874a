import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { BattleType } from '../../core/BattleType';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroFigure } from '../HeroFigure';
import { payOrSource } from '../../ui/widgets/costLine';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityHeroRecruitLogic } from './ActivityHeroRecruitLogic';
import type { ActivityHeroRecruitShopData } from './ActivityHeroRecruitShopData';
import { challengesOf, featuredHero } from './callOfHeroes';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const LEFT_TEXT = 108355;
const ASK_TO_BUY_TEXT = 1017004;
const FIGURE_SCALE = 0.7;

/** Window of the hero event where the player fights battles for rewards. More battles can be bought with gold. */
export class ActivityHeroRecruitChallenge extends ActivityWindow<'RecruitLimitedTime/HeroRecruitChallenge'> {
  private readonly figure = new HeroFigure(this.view.getChild('lod_hero'), (figure) => figure.scale.set(FIGURE_SCALE));

  constructor() {
    super('RecruitLimitedTime/HeroRecruitChallenge', [GameEventType.SKELETON_TEMPLET_COMPLETE]);
    this.view.getChild('btn_fight').onClick(this, this.fight);
    this.view.getChild('btn_buy').onClick(this, this.buyBattle);
  }

  override onDisplay(record: ActivityHeroRecruitShopData): boolean {
    // `ActivityWindow` expects the id of the activity in `tab`.
    return super.onDisplay(Object.assign(record, { tab: record.activityId }));
  }

  override onHide(): void {
    super.onHide();
    this.figure.remove();
  }

  /** Shows the possible rewards, the battles that the player can fight or buy, and the event's hero as the enemy. */
  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const { left, forSale } = challengesOf(activity);
    // The last row has the rewards for a victory. The list only shows their kinds, without the amounts.
    const rewards = splitList(TemplateReader.getTemplateArray('FBHeroRecruit').at(-1)?.rewards);
    const withoutAmounts = rewards.map((reward) => reward.split(':', 2).join(':'));
    fillRewards(view.getChild('lst_rewards_show'), withoutAmounts.join(','));
    view.getChild('text_fighttime').text = TemplateReader.getLanguageById2(LEFT_TEXT, left);
    const fightButton = view.getChild('btn_fight');
    fightButton.enabled = left + forSale > 0;
    fightButton.showRedPoint(left > 0);
    view.getChild('btn_buy').enabled = forSale > 0;
    this.figure.show(featuredHero()?.id ?? 0);
  }

  /** Lets the player choose his team and then begins the battle. Without a battle left, offers to buy one. */
  private fight(): void {
    const { activity } = this.binding;
    if (!activity) return;
    if (challengesOf(activity).left <= 0) {
      this.buyBattle();
      return;
    }
    const type = BattleType.COMBAT_TYPE_HERO_RECRUIT;
    const beginBattle = () => ManageBasis.classes.CampaginLogic.reqBattleInfo(type, 0, String(activity.activityId));
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: type,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, beginBattle),
    });
  }

  /** Asks whether to buy another battle for gold. */
  private buyBattle(): void {
    const { activity } = this.binding;
    const forSale = activity ? challengesOf(activity).forSale : 0;
    if (!activity || forSale <= 0) return;
    const price = numberSetting(Setting.CALL_CHALLENGE_PRICE);
    const cost = `${GameDataConfig.COST_TYPE_ITEM}:${GameDataConfig.RESOURCE_ID_GOLD}:${price}`;
    const buy = () => {
      if (payOrSource(cost)) ActivityHeroRecruitLogic.sendAddHeroChallengeTime(activity.activityId);
    };
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(ASK_TO_BUY_TEXT, price, forSale),
      okHandler: Callback.of(null, buy),
    });
  }
}
