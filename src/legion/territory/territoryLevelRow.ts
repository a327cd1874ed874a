import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { showYield, findsOf } from './territoryYield';
import type { TableRows } from '../../core/TableRows';

// A territory level in the list of all levels.

const NEEDS_TEXT = 601757;
const LOST_AFTER_TEXT = 601758;

/** Pages of the controller "c_state" for a territory level. */
enum LevelPage {
  HIGHER = 1,
  LOWER,
  OWN,
}

export type LevelRow = UiOf<'Legion/LegionMapHarvest_new.list_item_item'>;
type Level = TableRows['FACTION_COLLECTION'];

/** Shows a territory level with its rewards. `c_state` selects the text that fits a lower, the present or a higher level. */
export function lvRender(row: Level, nextRow: Level | undefined, item: LevelRow): void {
  const { id: level, exp: neededDominion } = row;
  const ownLevel = LegionData.getNowTZlevel();
  const dominion = CityData.getDominateNum();
  const text = TemplateReader.getLanguageById2;
  item.setPage('c_state', pageOfLevel(level, ownLevel));
  item.setPage('c_arrow', !!nextRow);
  item.getChild('text_title').text = text(Text.TERRITORY_LEVEL, level);
  item.getChild('text_up').text = text(NEEDS_TEXT, neededDominion);
  item.getChild('text_down').text = text(LOST_AFTER_TEXT, pointsToLose(dominion, nextRow?.exp ?? 0));
  item.getChild('text_now').text = text(Text.DOMINION_GAINED, dominion);
  item.getChild('bar_exp').max = neededDominion;
  item.getChild('bar_exp').value = dominion;
  showYield(item.getChild('list_item1'), row);
  fillRewards(item.getChild('list_item2'), findsOf(row)?.join(','));
}

/** How much dominion the legion must lose to fall back to a level: 21 if it has 120 and the next level needs 100. */
function pointsToLose(dominion: number, neededForNextLevel: number): number {
  return dominion - neededForNextLevel + 1;
}

function pageOfLevel(level: number, ownLevel: number): LevelPage {
  if (level === ownLevel) return LevelPage.OWN;
  return level > ownLevel ? LevelPage.HIGHER : LevelPage.LOWER;
}
