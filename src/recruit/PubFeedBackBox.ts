import { sendGetRecruitLevelReward } from './recruitLevelRequests';
import { PubData } from './PubData';
import { explain } from '../core/explain';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { getLvAry, levelRows, showBonuses, showHeroes } from './levelRules';
import { PubLogic } from './PubLogic';

const FREE_TITLE_TEXT = 702280;
const PAID_TITLE_TEXT = 702279;
const DRAWS_LEFT_TEXT = 702278;
const NEW_AT_TEXT = 702304;
const RULES_TEXT = 9900184;

/** Values of `type` in the request for a reward. */
enum LevelReward {
  FREE = 1,
  FOR_GOLD,
}

/** Pages of the controller `c_state`: whether the player can buy the reward for gold. */
enum PaidReward {
  READY,
  NEEDS_HIGHER_LEVEL,
  ALL_BOUGHT,
}

/** Pages of the controller `c_type`: heroes that join the pool at a higher level. */
enum NewHeroes {
  LISTED,
  NONE_LEFT,
  HIGHEST_LEVEL,
}

/** Look of the red dot. */
const DOT_STYLE = 2;

/**
 * Window with the benefits and rewards of the recruit levels. The level rises with the number of draws. Each level has
 * a free reward and one for gold. Both are claimed one level after the other, so the window shows the next reward of
 * each kind. The reply to a claim calls `update`.
 */
export class PubFeedBackBox extends QF_Window<'Pub/Com_box'> {
  constructor() {
    super('Pub/Com_box');
    const { view } = this;
    view.getChild('btn_buy1').onClick(this, () => sendGetRecruitLevelReward(LevelReward.FREE));
    view.getChild('btn_buy2').onClick(this, this.buyReward);
    view.getChild('btn_des').onClick(this, () => openPanel(PanelManageIdx.PUB_FEED_BACK));
    const helpButton = view.getChild('btn_tip');
    helpButton.onClick(this, () => explain(RULES_TEXT, helpButton));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerRecruitLevelInfoReq, this, this.update);
    this.update();
    return true;
  }

  /** Shows the next rewards to claim, and what the current and the next recruit level bring. */
  update(): void {
    const { view } = this;
    const rows = levelRows();
    const { recuitLv: level } = PubData.current;
    this.showFreeReward();
    this.showPaidReward();

    const nextLevel = Math.min(level + 1, rows.length);
    view.getChild('text_now').text = `Lv.${level}`;
    view.getChild('text_next').text = `Lv.${nextLevel}`;
    showBonuses(view.getChild('list_now'), rows[level - 1]);
    showBonuses(view.getChild('list_next'), rows[nextLevel - 1]);

    this.showNewHeroes();
  }

  /** Shows the next free reward. When all are claimed, shows that of the highest level. */
  private showFreeReward(): void {
    const { view } = this;
    const { recuitLv: level, freeRecuLv: claimedLevel } = PubData.current;
    const shownLevel = Math.min(claimedLevel + 1, levelRows().length);
    view.getChild('text_feedback').text = TemplateReader.getLanguageById(FREE_TITLE_TEXT, [shownLevel]);
    const claimButton = view.getChild('btn_buy1');
    claimButton.enabled = claimedLevel < level;
    claimButton.showRedPoint(PubLogic.isFreeReward(), DOT_STYLE);
    showRewardSlots(view.getChild('lst_reward1'), levelRows()[shownLevel - 1]?.reward);
  }

  /** Level of the next reward for gold. When all are bought, this is the highest level. */
  private get paidLevel(): number {
    return Math.min(PubData.current.paidRecuLv + 1, levelRows().length);
  }

  /** Gold price of the next reward. */
  private get needGold(): number {
    return costCount(levelRows()[this.paidLevel - 1]?.cost);
  }

  /** Shows the next reward for gold and its price. */
  private showPaidReward(): void {
    const { view, paidLevel: shownLevel } = this;
    const { recuitLv: level, paidRecuLv: boughtLevel, recruitCount: drawCount } = PubData.current;
    const row = levelRows()[shownLevel - 1];
    view.getChild('text_feedback1').text = TemplateReader.getLanguageById(PAID_TITLE_TEXT, [shownLevel]);
    // The column `data` is the number of draws that the level needs.
    const drawsLeft = row?.data - drawCount;
    view.getChild('text_des').text = TemplateReader.getLanguageById(DRAWS_LEFT_TEXT, [drawsLeft]);
    view.setPage('c_state', paidRewardPage());
    view.getChild('btn_buy2').enabled = boughtLevel < level;
    showRewardSlots(view.getChild('lst_reward2'), row?.reward2);
    const price = view.getChild('lab_cost');
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    price.title = String(this.needGold);
  }

  /** Lists the heroes that join the senior pool at the next level that has some. */
  private showNewHeroes(): void {
    const { view } = this;
    const { recuitLv: level } = PubData.current;
    // `getLvAry` sorts the heroes by the level at which they join.
    const laterHeroes = getLvAry().filter((hero) => hero.level > level);
    const levelOfNext = laterHeroes[0]?.level;
    view.setPage('c_type', newHeroesPage(!!levelOfNext));
    view.getChild('text_unlock').text = levelOfNext ? TemplateReader.getLanguageById(NEW_AT_TEXT, [levelOfNext]) : '';
    const nextHeroes = laterHeroes.filter((hero) => hero.level === levelOfNext);
    showHeroes(view.getChild('list_hero'), nextHeroes);
  }

  private buyReward(): void {
    if (!CharData.isShortOfGold(this.needGold)) sendGetRecruitLevelReward(LevelReward.FOR_GOLD);
  }
}

function newHeroesPage(areHeroesLeft: boolean): NewHeroes {
  const { recuitLv: level } = PubData.current;
  if (level >= levelRows().length) return NewHeroes.HIGHEST_LEVEL;
  return areHeroesLeft ? NewHeroes.LISTED : NewHeroes.NONE_LEFT;
}

function paidRewardPage(): PaidReward {
  const { recuitLv: level, paidRecuLv: boughtLevel } = PubData.current;
  if (boughtLevel >= levelRows().length) return PaidReward.ALL_BOUGHT;
  return boughtLevel >= level ? PaidReward.NEEDS_HIGHER_LEVEL : PaidReward.READY;
}

/** Lists rewards "type:id:count,…". */
function showRewardSlots(list: { itemRenderer: unknown; numItems: number }, text: unknown): void {
  const rewards = splitList(text);
  list.itemRenderer = (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, rewards[index]);
  list.numItems = rewards.length;
}
