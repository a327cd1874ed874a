import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ceilSafe } from '../../core/num';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ArenaData } from './ArenaData';
import { getReward } from './arenaPlaceRewards';
import { LAST_PLACE } from './arenaRules';
import type { RefreshUser } from './RefreshUser';

type Card = UiOf<'Arena/opponent'>;

const CARD_COLOUR_SETTING = 701049;

/** Pages of `c_state` on an opponent's card. */
enum GainPage {
  REWARD,
  NOTHING,
}

/** Shows an opponent on his card: place, power and name, and what a victory over him brings. */
export function drawOpponent(card: Card, user: RefreshUser): void {
  const isStronger = user.power > CharData.getTotalPower();
  card.setPage('c_color', colourOf(user.ranking));
  card.setPage('c_battle', isStronger);
  card.getChild('text_paiming').text = TemplateReader.getLanguageById2(
    Text.PLAIN_VALUE,
    ArenaData.transRank(user.ranking),
  );
  card.getChild('text_power').text = ComFunConfig.frameValue2(user.power);
  card.getChild('text_name').text = user.name;
  showGain(card, user);
}

/**
 * Shows what a victory over the holder of a place brings: gold for a place that the player reaches for the first
 * time. An opponent without a place brings the standard reward of all victories.
 */
function showGain(card: Card, { ranking: place }: RefreshUser): void {
  const label = card.getChild('reward').getChild('lbl_diamond');
  const hasPlace = place <= LAST_PLACE;
  if (!hasPlace) {
    card.setPage('c_state', GainPage.REWARD);
    const { item, count } = standardReward();
    label.icon = ResConfig.getUItemIconUrl(item);
    label.title = count;
    return;
  }
  // Place 1 is the best one.
  const isNewRecord = place < ArenaData.BestRank;
  card.setPage('c_state', isNewRecord ? GainPage.REWARD : GainPage.NOTHING);
  label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  label.title = String(ceilSafe(getReward(place)));
}

/** The first reward that every victory in the arena pays. The setting lists them as "type:item:count,…". */
function standardReward(): { item: string; count: string } {
  const [firstReward] = TemplateReader.getGameConfig(Setting.ARENA_SPOILS).split(',');
  const [, item = '', count = ''] = firstReward.split(':');
  return { item, count };
}

/**
 * Colour of an opponent's card (page of `c_color`): one for each range of places. `CARD_COLOUR_SETTING` has the limits
 * of the ranges: "1,10,100" means colour 0 for the places up to 10, and colour 1 for 11 to 100.
 */
function colourOf(place: number): number {
  const limits = TemplateReader.getGameConfig(CARD_COLOUR_SETTING).split(',').map(Number);
  if (place === 1) return 0;
  const range = limits.findIndex((limit, i) => limit < place && place <= (limits[i + 1] ?? 0));
  const isOutsideRanges = range < 0;
  return isOutsideRanges ? limits.length - 1 : range;
}
