import { CampaginLogic } from '../../battle/CampaginLogic';
import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroLogic } from '../../hero/heroes/HeroLogic';
import { CharData } from '../../player/CharData';
import { GuideMissionLogic } from '../../tasks/GuideMissionLogic';
import { LineupReward } from '../../tasks/lineupRewards';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { isListed, isSeenToday } from '../gettingStronger';
import { drawDayBox } from '../offerCard';
import { drawStateButton } from '../stateButton';

// Recommended line-ups (teams of heroes). A line-up has a reward for owning all of its heroes, and one for watching it
// in a battle.

type Lineup = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;
export type LineupItem = UiOf<'Welfare/GettingStronger.lst_lineup_item'>;

const HIGHEST_POTENTIAL = 6;
/** Corner mark of heroes whom the player does not have. */
const NEW_MARK = 12;
const NO_MARK = 0;
/** Value of `type` for the window of heroes and troops: shows the heroes. */
const HEROES = 0;
const REWARD_TEXT = 108262;
const NOT_THERE_YET_TEXT = 110175;

/** Draws a recommended team of heroes, with the reward for owning all of them. */
export function LineUpRenderer(item: LineupItem, lineup: Lineup): void {
  const { id, title, tips, gp: style, number: size, rewards } = lineup;
  const heroes = heroesOf(lineup);
  item.name = `lineup_${id}`;
  item.getChild('title').text = title;
  item.getChild('text_tips').text = tips;
  item.getChild('text_gp').text = `${style} · ${size}`;
  item.getChild('text_name').text = splitList(lineup.heroid_leader).map(heroName).join(', ');

  const slots = item.getChild('lst_hero');
  slots.itemRenderer = (index: number, slot: UiComponent) => ShowLineUpHeroInfo(slot, heroes[index]);
  slots.numItems = heroes.length;

  const ownedCount = heroes.filter(owns).length;
  item.getChild('text_num').text = TemplateReader.getLanguageById(Text.OWNED_OF, [ownedCount, heroes.length]);
  const isClaimed = !!(claimedFlagsOf(lineup) & LineupReward.COMPLETE);
  const status = statusOf(isClaimed, ownedCount === heroes.length);
  drawDayBox(item.getChild('com_box'), { title: '', rewards, status }, () =>
    GuideMissionLogic.sendGetRecommendReward(id, LineupReward.COMPLETE),
  );
  drawBattle(item, lineup);
}

function ShowLineUpHeroInfo(slot: UiComponent, hero: number): void {
  ComSlot.setComSlot(slot, `${ComSlot.HERO}:${hero}:0`, false)
    .setAngleMark(owns(hero) ? NO_MARK : NEW_MARK)
    .setOnClick(false);
  slot.onClick(null, JumpHero, [hero]);
}

/** Draws the button that shows a line-up in a battle, and the reward for watching it. */
function drawBattle(item: LineupItem, lineup: Lineup): void {
  const { id, rewards2: reward } = lineup;
  const isWatched = !!CharData.LineUp?.pass[id];
  const isClaimed = !!(claimedFlagsOf(lineup) & LineupReward.WATCHED);
  const watchButton = item.getChild('btn_fighting');
  watchButton.showRedPoint(!isWatched && !isClaimed && !isSeenToday(lineup.type));
  watchButton.offAll(item);
  watchButton.onClick(item, () => CampaginLogic.viewCommendReq(BattleType.COMBAT_TYPE_LINEUP, id));
  const countOf = (entry: string) => entry.split(':')[2];
  item.getChild('text_cost').text = reward ? TemplateReader.getLanguageById(REWARD_TEXT) + countOf(reward) : '';

  const claimButton = item.getChild('btn_get');
  claimButton.visible = !!reward;
  drawStateButton(claimButton, statusOf(isClaimed, isWatched), { go: null }, () =>
    GuideMissionLogic.sendGetRecommendReward(id, LineupReward.WATCHED),
  );
}

/** Shows a hero, also one whom the player does not have. */
function JumpHero(hero: number): void {
  if (isHidden(hero)) prompt(NOT_THERE_YET_TEXT);
  else openPanel(PanelManageIdx.HERO_CAMP_UI, { type: HEROES, selectID: hero });
}

/** The line-ups of a type that are listed now. */
export const rowsOfType = (type: number) =>
  TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND).filter((row) => row.type === type && isListed(row));
const heroesOf = ({ heroid }: Lineup) => splitList(heroid).map(Number);
const owns = (hero: number) => !!ManageBasis.classes.HeroData.getHeroById(hero);
/** The rewards that the player has claimed for a line-up, as flags of `LineupReward`. */
const claimedFlagsOf = ({ id }: Lineup) => CharData.LineUp?.recommend[id] ?? 0;

/**
 * Sorts line-ups (recommended teams of heroes): first those that the player can complete, last those that are
 * completed.
 */
export const LineUpTMSort = (a: Lineup, b: Lineup): number => {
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
