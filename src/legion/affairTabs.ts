import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { CrusadeNews } from './crusades';

// Buttons of the legion's common activities in its overview.

/** The common activities, by the position of their buttons. */
enum Affair {
  HELP,
  TREASURY,
  LEVEL_UP,
  GIFTS,
  CRUSADE,
}

const AFFAIR_TITLES: readonly TextId[] = [601211, 601212, 601213, 601214, 601788];
export const AFFAIR_COUNT = AFFAIR_TITLES.length;
/** Pages of the controller `c_bubble`. */
enum Bubble {
  NONE,
  LEVEL_UP = 2,
}

const MISSIONS_OPEN_TEXT = 601858;
const LEVEL_UP_TEXT = 601859;
const LEGION_SHOP_TAB = 1;

/**
 * Draws the button of a common activity. If there is something to do, the button for the legion's level has a bubble
 * with a text, the one for crusades a picture, and the others a red dot.
 */
export function drawAffair(affair: Affair, item: UiOf<'Legion/affair_tab'>): void {
  item.name = `affair_${affair}`;
  item.setPage('cState', affair);
  item.getChild('title').text = TemplateReader.getLanguageById(AFFAIR_TITLES[affair]);

  // The bubble says that the legion's level can be raised, or that only missions are missing for that.
  const upgrade = affair === Affair.LEVEL_UP ? LegionData.isLegionUpExpMullDot() : LegionUpgrade.NOT_YET;
  const bubbleText = upgrade === LegionUpgrade.MISSIONS_OPEN ? MISSIONS_OPEN_TEXT : LEVEL_UP_TEXT;
  item.setPage('c_bubble', upgrade === LegionUpgrade.NOT_YET ? Bubble.NONE : Bubble.LEVEL_UP);
  item.getChild('title1').text = TemplateReader.getLanguageById(bubbleText);

  item.setPage('c_crusade', affair === Affair.CRUSADE ? LegionLogic.getTFShowBubbleState() : CrusadeNews.NONE);
  item.showRedPoint(hasRedDot(affair));
}

export function openAffair(affair: Affair): void {
  if (affair === Affair.HELP) openPanel(P.LEGION_INTERIOR_HELP);
  else if (affair === Affair.TREASURY) openPanel(P.LEGION_BAOKU, { tab: LEGION_SHOP_TAB });
  else if (affair === Affair.LEVEL_UP) openPanel(P.LEGION_UP_LEVEL);
  else if (affair === Affair.GIFTS) openPanel(P.LEGION_INTERIOR_GIFT);
  else openCrusades();
}

/** Opens the crusades (planned attacks on cities). If one of them has news, its city is selected. */
function openCrusades(): void {
  // `getTFShowBubbleState` sets the city's id.
  const cityWithNews = { cityID: 0 };
  const hasNews = LegionLogic.getTFShowBubbleState(cityWithNews) > 0;
  openPanel(P.LEGION_TF, hasNews ? { tab: cityWithNews.cityID } : {});
}

/** Whether the button of a common activity has a red dot. News of a crusade have a picture instead. */
function hasRedDot(affair: Affair): boolean {
  if (affair === Affair.HELP) return LegionData.isHelpShowRedDot();
  if (affair === Affair.GIFTS) return LegionData.isGiftShowRedDot();
  return affair === Affair.CRUSADE && !LegionLogic.getTFShowBubbleState() && LegionLogic.isTFShowRedDot();
}
