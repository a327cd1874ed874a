import { BattleType } from '../../core/BattleType';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList, splitPlaces } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiTreeNode } from '../../engine/ui/UiTreeNode';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { GuideMissionLogic, LineupReward } from '../../tasks/GuideMissionLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawDayBox } from '../offerCard';
import { drawStateButton } from '../stateButton';
import { isListed, isSeenToday } from '../gettingStronger';
import { type BStrongerClass, getContrastInfo, gradeOf } from '../strengthCompared';

type Lineup = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;
type Tab = UiOf<'Welfare/GettingStronger.lst_tab_item'>;
type LineupItem = UiOf<'Welfare/GettingStronger.lst_lineup_item'>;
type Area = UiOf<'Welfare/GettingStronger.com_power.lst_contrast_item'>;
const { API } = Proto;

// Column `type` of the table `LINEUPRECOMMEND`
const BASIC_LINEUPS = 1;
const POWER_STEPS = 2;
const ADVICE_ROWS = 3;
const ANSWER_ROW = 'ui://Welfare/advice_answer';
const BEST_LINEUPS = 7;
const HIGHEST_POTENTIAL = 6;
/** Corner mark of heroes whom the player does not have. */
const NEW_MARK = 12;
const NO_MARK = 0;
/** Value of `type` for the window of heroes and troops: shows the heroes. */
const HEROES = 0;
const TabName = [108252, 108253, 108254] as const;
const REWARD_TEXT = 108262;
const TOP_FIVE_TEXT = 108251;
const NOT_THERE_YET_TEXT = 110175;
/** Pages of the controller `cTab`. */
enum Page {
  BASIC_LINEUPS,
  BEST_LINEUPS,
  COMPARISON,
}
/** Storage keys of the times at which the player left the pages with line-ups. */
const SEEN_KEYS = [
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_0,
  SysGameConfig.GAME_STORAGE_LEGION_GETTING_STRONGER_1,
];

const rowsOfType = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND).filter((row) => row.type === type && isListed(row));
const heroesOf = ({ heroid }: Lineup) => splitList(heroid).map(Number);
const owns = (hero: number) => !!ManageBasis.classes.HeroData.getHeroById(hero);
/** The rewards that the player has claimed for a line-up, as flags of `LineupReward`. */
const claimedFlagsOf = ({ id }: Lineup) => CharData.LineUp?.recommend[id] ?? 0;
/** Type of the line-ups on a page. */
const lineupsOn = (page: Page) => (page === Page.BEST_LINEUPS ? BEST_LINEUPS : BASIC_LINEUPS);

/**
 * Sorts line-ups (recommended teams of heroes): first those that the player can complete, last those that are
 * completed.
 */
const LineUpTMSort = (a: Lineup, b: Lineup): number => {
  const isClaimed = (lineup: Lineup) => claimedFlagsOf(lineup) & LineupReward.COMPLETE;
  const canComplete = (lineup: Lineup) => Number(heroesOf(lineup).every(owns));
  return isClaimed(a) - isClaimed(b) || canComplete(b) - canComplete(a) || a.id - b.id;
};

/** The strongest heroes are not shown to players before they are revealed. */
const isHidden = (hero: number) =>
  TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential === HIGHEST_POTENTIAL &&
  !HeroLogic.getIsShowHero(hero);

function statusOf(isClaimed: boolean, isReached: boolean): number {
  if (isClaimed) return CLAIMED;
  return isReached ? CLAIMABLE : WAITING;
}

/** Recommended line-ups, and a comparison with the values that players of the same level usually have. */
export class ActivityGettingStronger extends ActivityPage<'Welfare/GettingStronger'> {
  protected override readonly background = 'warroom';
  protected override readonly hero = 1006;
  /** The selected page. */
  private LasetTabIndex: Page = Page.BASIC_LINEUPS;

  constructor() {
    super('Welfare/GettingStronger', [E.HERO_STATUS_UPDATE, E.CAMP_ACTIVE, E.TEMPLE_ARTIFACT, E.TEMPLE_DRUMSPECTRUM]);
    const tabs = this.view.getChild('lst_tab');
    tabs.on('clickitem', this, () => this.TabListClickItem(this.pages[tabs.selectedIndex]));
  }

  /** The pages that have a tab. The best line-ups are left out while all of them are hidden. */
  private get pages(): Page[] {
    return rowsOfType(BEST_LINEUPS).length
      ? [Page.BASIC_LINEUPS, Page.BEST_LINEUPS, Page.COMPARISON]
      : [Page.BASIC_LINEUPS, Page.COMPARISON];
  }

  /** `record.tab` is the number of the page to open, from 1. Without it, the page that was shown last opens again. */
  override onDisplay(record: ActivityParam): boolean {
    const requestedPage = record.tab - 1;
    if (record.tab) this.LasetTabIndex = this.pages.includes(requestedPage) ? requestedPage : Page.BASIC_LINEUPS;
    const isShown = super.onDisplay(record);
    const redraw = () => this.binding.update();
    GameEventManager.onMsg(API.ProtoMission_MissionGetTopFivePowerRewardReq, this, redraw);
    GameEventManager.onMsg(API.ProtoMission_MissionGetRecommendRewardReq, this, redraw);
    return isShown;
  }

  override onHide(): void {
    super.onHide();
    this.RedPointUpData();
  }

  private TabListClickItem(page: Page): void {
    if (page !== this.LasetTabIndex) this.RedPointUpData();
    this.LasetTabIndex = page;
    this.binding.update();
    this.view.getChild('lst_lineup').scrollToView(0);
  }

  /**
   * Called when the player leaves a page with line-ups. Its unwatched battles cause no red dot for the rest of the day.
   */
  private RedPointUpData(): void {
    const { LasetTabIndex: page } = this;
    const key = SEEN_KEYS[page];
    if (!key || isSeenToday(lineupsOn(page))) return;
    GameLocalStorage.setItem(key, Math.floor(CharData.time));
    if (page === Page.BEST_LINEUPS) ActivityLogic.isGettingStrongerShowRed2 = true;
    else ActivityLogic.isGettingStrongerShowRed1 = true;
    GameEventManager.event(E.ACTIVITY_UPDATE);
  }

  /** Draws the tabs and the selected page. */
  refresh(): void {
    const { view, pages, LasetTabIndex: page } = this;
    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: Tab) => this.TabRenderer(item, pages[index]));
    tabs.numItems = pages.length;
    tabs.selectedIndex = pages.indexOf(page);
    view.setPage('cTab', page);
    if (page === Page.COMPARISON) this.drawPower();
    else this.drawLineups(lineupsOn(page));
  }

  private TabRenderer(item: Tab, page: Page): void {
    const hasRedDot =
      page === Page.COMPARISON
        ? ActivityLogic.getGettingStrongerShowRed1()
        : ActivityLogic.getGettingStrongerShowRed2(lineupsOn(page));
    item.getChild('title').text = TemplateReader.getLanguageById(TabName[page]);
    item.showRedPoint(hasRedDot);
  }

  private drawLineups(type: number): void {
    const lineups = rowsOfType(type).sort(LineUpTMSort);
    const list = this.view.getChild('lst_lineup');
    list.setRenderer(this, (index: number, item: LineupItem) => this.LineUpRenderer(lineups[index], item));
    list.numItems = lineups.length;
  }

  /** Draws a recommended team of heroes, with the reward for owning all of them. */
  private LineUpRenderer(lineup: Lineup, item: LineupItem): void {
    const { id, title, tips, gp: style, number: size, rewards } = lineup;
    const heroes = heroesOf(lineup);
    item.name = `lineup_${id}`;
    item.getChild('title').text = title;
    item.getChild('text_tips').text = tips;
    item.getChild('text_gp').text = `${style} · ${size}`;
    item.getChild('text_name').text = splitList(lineup.heroid_leader).map(heroName).join(', ');
    const slots = item.getChild('lst_hero');
    slots.itemRenderer = (index: number, slot: UiComponent) => this.ShowLineUpHeroInfo(slot, heroes[index]);
    slots.numItems = heroes.length;
    const ownedCount = heroes.filter(owns).length;
    item.getChild('text_num').text = TemplateReader.getLanguageById(Text.OWNED_OF, [ownedCount, heroes.length]);
    const isClaimed = !!(claimedFlagsOf(lineup) & LineupReward.COMPLETE);
    const status = statusOf(isClaimed, ownedCount === heroes.length);
    drawDayBox(item.getChild('com_box'), { title: '', rewards, status }, () =>
      GuideMissionLogic.sendGetRecommendReward(id, LineupReward.COMPLETE),
    );
    this.drawBattle(lineup, item);
  }

  /** Draws the button that shows a line-up in a battle, and the reward for watching it. */
  private drawBattle(lineup: Lineup, item: LineupItem): void {
    const { id, rewards2: reward } = lineup;
    const isWatched = !!CharData.LineUp?.pass[id];
    const isClaimed = !!(claimedFlagsOf(lineup) & LineupReward.WATCHED);
    const watchButton = item.getChild('btn_fighting');
    watchButton.showRedPoint(!isWatched && !isClaimed && !isSeenToday(lineup.type));
    watchButton.offAll(this);
    watchButton.onClick(this, () => CampaginLogic.viewCommendReq(BattleType.COMBAT_TYPE_LINEUP, id));
    const countOf = (entry: string) => entry.split(':')[2];
    item.getChild('text_cost').text = reward ? TemplateReader.getLanguageById(REWARD_TEXT) + countOf(reward) : '';
    const claimButton = item.getChild('btn_get');
    claimButton.visible = !!reward;
    drawStateButton(claimButton, statusOf(isClaimed, isWatched), { go: null }, () =>
      GuideMissionLogic.sendGetRecommendReward(id, LineupReward.WATCHED),
    );
  }

  private ShowLineUpHeroInfo(slot: UiComponent, hero: number): void {
    ComSlot.setComSlot(slot, `${ComSlot.HERO}:${hero}:0`, false)
      .setAngleMark(owns(hero) ? NO_MARK : NEW_MARK)
      .setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, this.JumpHero, [hero]);
  }

  private JumpHero(hero: number): void {
    if (isHidden(hero)) prompt(NOT_THERE_YET_TEXT);
    else openPanel(PanelManageIdx.HERO_CAMP_UI, { type: HEROES, selectID: hero });
  }

  /** Draws the next reward for the power of the five strongest heroes, and compares the player with others. */
  private drawPower(): void {
    const area = this.view.getChild('com_power');
    this.drawPowerReward();
    const comparedValues = getContrastInfo();
    const list = area.getChild('lst_contrast');
    list.setRenderer(this, (index: number, item: Area) => this.ShowContrastInfo(item, comparedValues[index]));
    list.numItems = comparedValues.length;
    this.setHelpRenderer();
  }

  /** Draws the next reward for the power of the five strongest heroes, or the last reward if all are claimed. */
  private drawPowerReward(): void {
    const rewards = rowsOfType(POWER_STEPS);
    const lastClaimedId = CharData.LineUp?.rewardId ?? 0;
    const nextReward = lastClaimedId ? rewards.find(({ id }) => id === lastClaimedId + 1) : rewards[0];
    const shownReward = nextReward ?? rewards.at(-1);
    const { ToFivePower: power } = CharData;
    const box = this.view.getChild('com_power').getChild('com_step');
    box.getChild('text_power_player').text = TemplateReader.getLanguageById2(
      TOP_FIVE_TEXT,
      ComFunConfig.frameValue2(power),
    );
    box.getChild('text_power').text = ComFunConfig.frameValue2(shownReward?.power ?? 0);
    fillRewards(box.getChild('lst_rewards'), shownReward?.rewards);
    const areAllClaimed = !nextReward;
    const isReached = !!nextReward && power >= nextReward.power;
    const status = statusOf(areAllClaimed, isReached);
    drawStateButton(box.getChild('btn_rewards'), status, { go: null }, GuideMissionLogic.sendGetTopFivePowerReward);
  }

  /** Compares one of the player's values with the usual value at his level, and leads to where he can improve it. */
  private ShowContrastInfo(item: Area, { name, value, Max: usualValue, go }: BStrongerClass): void {
    const { text: grade, color } = gradeOf(value, usualValue);
    item.getChild('title').text = `${TemplateReader.getLanguageById(name)}:`;
    const bar = item.getChild('bar_item');
    [bar.max, bar.value] = [usualValue, Math.min(value, usualValue)];
    item.getChild('text_tips').text = TemplateReader.getLanguageById(grade);
    item.getChild('text_tips').color = color;
    item.getChild('btn_jump').offAll(this);
    item.getChild('btn_jump').onClick(this, () => go(this));
  }

  /**
   * Lists questions, which open to show advice. A row has a question, and in "answer|answer" and "text|text" an advice
   * for each answer.
   */
  private setHelpRenderer(): void {
    const help = this.view.getChild('com_power').getChild('com_help').getChild('lst_help');
    const isFilled = help.rootNode.children.length > 0;
    if (isFilled) return;
    help.treeNodeRender = drawAdvice;
    for (const { title2: question, title3: answers, title4 } of rowsOfType(ADVICE_ROWS)) {
      const texts = splitPlaces(title4, '|');
      const folder = help.rootNode.addChild(new UiTreeNode(true));
      folder.data = { title: question };
      splitPlaces(answers, '|').forEach((answer, index) => {
        folder.addChild(new UiTreeNode(false, ANSWER_ROW)).data = { title: answer, text: texts[index] ?? '' };
      });
    }
    const [firstQuestion] = help.rootNode.children;
    if (firstQuestion) firstQuestion.expanded = true;
    help.refresh();
  }
}

/** Draws a question, or an answer with its advice. */
function drawAdvice(node: UiTreeNode, row: UiOf<'Welfare/advice_question' | 'Welfare/advice_answer'>): void {
  const { title, text = '' } = node.data as { title: string; text?: string };
  row.getChild('title').text = title;
  if (node.isFolder) row.setPage('c_open', node.expanded);
  else (row as UiOf<'Welfare/advice_answer'>).getChild('text_tips').text = text;
}
