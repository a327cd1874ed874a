import { GameDataConfig } from '../../core/GameDataConfig';
import { ceilSafe } from '../../core/num';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ArenaData } from './ArenaData';
import { getReward, getOwnDisRank } from './arenaPlaceRewards';
import { stagePicture } from './stages';

const PLACE_TEXT = 702199;
const BEST_PLACE_TEXT = 105125;
const PLACES_TO_GO_TEXT = 702180;
const BEST_REWARD_TEXT = 702181;

/** Shows the player's place with its last change, his best place, and what better places would bring him. */
export function drawOwnPlace(view: UiOf<'Arena/ArenaMain'>): void {
  const { Rank: place, BestRank: bestPlace, RankChange: placesGained, stage } = ArenaData;
  view.getChild('text_paiming').text = TemplateReader.getLanguageById(PLACE_TEXT);
  view.getChild('text_paiming4').text = ArenaData.transRank(place);
  view.getChild('text_paiming2').text = TemplateReader.getLanguageById(BEST_PLACE_TEXT);
  view.getChild('text_paiming3').text = ArenaData.transRank(bestPlace);
  view.getChild('lod_grade').url = stagePicture(stage);
  view.setPage('c_rank', ArenaData.isUnranked);
  view.getChild('lod_result').visible = placesGained !== 0;
  view.getChild('lod_result').url = ResConfig.getArrowbyState(placesGained);
  showGoals(view);
}

/** Shows the gold for all places above the player's best one, and the distance to the next better daily reward. */
function showGoals(view: UiOf<'Arena/ArenaMain'>): void {
  // Page 1 shows the gold. A player who has once been first can earn none.
  const canEarnGold = ArenaData.BestRank > 1;
  view.setPage('c1', canEarnGold);
  const goldUpToFirstPlace = ceilSafe(getReward(1));
  const goldLabel = view.getChild('lbl_reward');
  goldLabel.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  goldLabel.title = String(goldUpToFirstPlace);
  const placesToNextReward = getOwnDisRank();
  view.getChild('text_target').text = placesToNextReward
    ? TemplateReader.getLanguageById2(PLACES_TO_GO_TEXT, placesToNextReward)
    : TemplateReader.getLanguageById(BEST_REWARD_TEXT);
}
