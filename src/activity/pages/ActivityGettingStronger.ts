import { BattleType } from '../../core/BattleType';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import { LineupReward } from '../../tasks/lineupRewards';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { drawDayBox } from '../offerCard';
import { drawStateButton } from '../stateButton';
import { isListed, isSeenToday } from '../gettingStronger';
import { drawPower } from './powerComparison';

type Lineup = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;
type Tab = UiOf<'Welfare/GettingStronger.lst_tab_item'>;
type LineupItem = UiOf<'Welfare/GettingStronger.lst_lineup_item'>;
const { API } = Proto;

// Column `type` of the table `LINEUPRECOMMEND`
const BASIC_LINEUPS = 1;
const BEST_LINEUPS = 7;
const HIGHEST_POTENTIAL = 6;
/** Corner mark of heroes whom the player does not have. */
const NEW_MARK = 12;
const NO_MARK = 0;
/** Value of `type` for the window of heroes and troops: shows the heroes. */
const HEROES = 0;
const TabName = [108252, 108253, 108254] as const;
const REWARD_TEXT = 108262;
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

/**
 * Recommended line-ups (teams of heroes), and a comparison with the values that players of the same level usually have.
 * A line-up has a reward for owning all of its heroes, and one for watching it in a battle. `powerComparison.ts` draws
 * the comparison.
 */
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

  /** Draws the tabs and the selected page. */
  refresh(): void {
    const { view, pages, LasetTabIndex: page } = this;

    const tabs = view.getChild('lst_tab');
    tabs.setRenderer(this, (index: number, item: Tab) => this.TabRenderer(item, pages[index]));
    tabs.numItems = pages.length;
    tabs.selectedIndex = pages.indexOf(page);
    view.setPage('cTab', page);
    if (page === Page.COMPARISON) {
      drawPower(this, view.getChild('com_power'));
      return;
    }

    const lineups = rowsOfType(lineupsOn(page)).sort(LineUpTMSort);
    const list = view.getChild('lst_lineup');
    list.setRenderer(this, (index: number, item: LineupItem) => this.LineUpRenderer(lineups[index], item));
    list.numItems = lineups.length;
  }

  private TabRenderer(item: Tab, page: Page): void {
    const hasRedDot =
      page === Page.COMPARISON
        ? ActivityLogic.getGettingStrongerShowRed1()
        : ActivityLogic.getGettingStrongerShowRed2(lineupsOn(page));
    item.getChild('title').text = TemplateReader.getLanguageById(TabName[page]);
    item.showRedPoint(hasRedDot);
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

  private ShowLineUpHeroInfo(slot: UiComponent, hero: number): void {
    ComSlot.setComSlot(slot, `${ComSlot.HERO}:${hero}:0`, false)
      .setAngleMark(owns(hero) ? NO_MARK : NEW_MARK)
      .setOnClick(false);
    slot.offAll(this);
    slot.onClick(this, this.JumpHero, [hero]);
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

  private JumpHero(hero: number): void {
    if (isHidden(hero)) prompt(NOT_THERE_YET_TEXT);
    else openPanel(PanelManageIdx.HERO_CAMP_UI, { type: HEROES, selectID: hero });
  }

  private TabListClickItem(page: Page): void {
    if (page !== this.LasetTabIndex) this.RedPointUpData();
    this.LasetTabIndex = page;
    this.binding.update();
    this.view.getChild('lst_lineup').scrollToView(0);
  }

  override onHide(): void {
    super.onHide();
    this.RedPointUpData();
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
}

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
