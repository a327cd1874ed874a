import { ComFunConfig } from '../core/ComFunConfig';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { type StarTier, starTiers, WMapCityClass } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';

// Draws a city in the list of all campaign rewards: its reward boxes, which open with the stars that the player has won in its
// stages, and what he can do for the next one.

const CITY_TEXT = 110336;
const TIER_TEXT = 110269;
const TIER_STARS_TEXT = 110274;
const CLEAR_FIRST_TEXT = 110270;

/** Pages of the controller `c_city`: what the player can do in a city of the list. */
enum CityAction {
  CLAIM_STAR_BOX,
  NOTHING_LEFT,
  WIN_STARS,
  /** The player has not come so far yet. */
  LOCKED,
}

/** Pages of the controller `cState` of a reward box. */
enum Box {
  UNCLAIMED,
  CLAIMED = 2,
}

/** Pages of the controller `c_star` of a reward box: whether it shows how many stars it needs. */
enum NeededStars {
  HIDDEN,
  SHOWN,
}

type Row = UiOf<'WolrdMap/Com_Rewards_Item.lst_star_item'>;
type BoxSlot = UiOf<'WolrdMap/Com_Rewards_Item.lst_star_item.lst_rewards_item'>;

/**
 * Draws a city. `nextCity` is the first one that the player has not cleared; those after it are locked. `owner` gets the
 * listeners of taps on reward boxes.
 */
export function drawCity(owner: object, row: Row, cityId: number, nextCity: number): void {
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  row.getChild('text_city').text = TemplateReader.getLanguageById2(CITY_TEXT, cityId, city?.name);
  const action = actionIn(cityId, nextCity);
  if (action === CityAction.LOCKED)
    row.getChild('text_tips').text = TemplateReader.getLanguageById2(CLEAR_FIRST_TEXT, cityName(cityId - 1));
  else showBoxes(owner, row, starTiers(city), WorldMapData.WCityDataS.get(cityId));
  row.setPage('c_city', action);
  row.getChild('btn_rewards').setPage('c_ani', action === CityAction.CLAIM_STAR_BOX);
}

function actionIn(cityId: number, nextCity: number): CityAction {
  if (cityId > nextCity) return CityAction.LOCKED;
  const progress = WorldMapData.WCityDataS.get(cityId);
  if (hasClaimableBox(progress)) return CityAction.CLAIM_STAR_BOX;
  return progress?.isMaxStar() ? CityAction.NOTHING_LEFT : CityAction.WIN_STARS;
}

/** Whether the player has enough stars in the city for a reward box that he has not claimed yet. */
export const hasClaimableBox = (progress: WMapCityClass | undefined): boolean =>
  !!progress && progress.StarIsAllRewards() >= 0;

/** Shows the reward boxes of a city, and how many stars the next one needs. */
function showBoxes(owner: object, row: Row, boxes: StarTier[], progress: WMapCityClass | undefined): void {
  const nextBox = boxes.find((_, place) => !progress?.isClaimed(place)) ?? boxes.at(-1);
  const neededStars = nextBox?.stars ?? 0;
  row.getChild('text_title').text = TemplateReader.getLanguageById2(TIER_TEXT, neededStars);
  row.getChild('text_star').text = ComFunConfig.frameColorCurrAndNeed(progress?.commStarAll ?? 0, neededStars);
  const list = row.getChild('lst_rewards');
  list.setRenderer(owner, (place: number, slot: BoxSlot) =>
    onCityStarRewadRenderer(owner, boxes[place], !!progress?.isClaimed(place), slot),
  );
  list.numItems = boxes.length;
}

/** Draws a reward box as its first item. A tap shows all of its items. */
function onCityStarRewadRenderer(owner: object, box: StarTier, isClaimed: boolean, slot: BoxSlot): void {
  const itemSlot = slot.getChild('com_slot');
  const [firstItem] = box.reward.split(',');
  ComSlot.setComSlot(itemSlot, firstItem).setOnClick(false);
  itemSlot.offAll(owner);
  itemSlot.onClick(owner, () =>
    openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
      reward: box.reward,
      BoxCom: itemSlot,
      ArrowState: BubblePosition.ABOVE,
    }),
  );
  slot.getChild('text_star').text = TemplateReader.getLanguageById2(TIER_STARS_TEXT, box.stars);
  slot.setPage('c_star', NeededStars.SHOWN);
  slot.setPage('cState', isClaimed ? Box.CLAIMED : Box.UNCLAIMED);
}
