import { mustChoose } from './permanentChoices';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { sendOptionalHero } from './optionalHeroes';
import { emptySlot, SSS_SLOT } from './savedWishes';
import { isTroopPool } from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import { getWishKaku } from './wishCandidates';
import { getWishHero, isWishOpen } from './wishes';

// Draws are possible only when the player has made all choices and wishes. `isOpenPubWish` is called before each draw.

const MAKE_WISHES_TEXT = 702245;
const MAKE_TROOP_WISHES_TEXT = 713061;

/**
 * Whether the player must choose a hero or make wishes before he can draw. If so, opens the window for it, unless only
 * the wish for an SSS hero is missing. With `prompts`, a message also asks for wishes.
 */
export function isOpenPubWish(tab: PubTab = PubTab.Senior, prompts = false): boolean {
  if (tab === PubTab.Senior && mustChooseHero()) {
    openPanel(PanelManageIdx.PUB_WISH, { tab, strBoxType: 'sss' });
    return true;
  }
  if (!isWishOpen(tab)) return false;

  const wishes = getWishHero(tab);
  // The first open slot in which the player can and must make a wish.
  const slotWithoutWish = emptySlot(wishes, wishes.length, tab, getWishKaku(tab));
  const areAllMade = slotWithoutWish < 0;
  if (areAllMade) return false;
  if (prompts) prompt(isTroopPool(tab) ? MAKE_TROOP_WISHES_TEXT : MAKE_WISHES_TEXT);
  // The SSS slot is the last one, so the player has made all other wishes.
  const isOnlySssMissing = slotWithoutWish === SSS_SLOT;
  if (!isOnlySssMissing) openPanel(PanelManageIdx.PUB_WISH, { tab, isShowLineup: tab === PubTab.Senior });
  return true;
}

/**
 * Whether the player must choose a hero permanently for the senior pool, because his recruit level allows another
 * choice. If only one candidate is left, chooses him without asking.
 */
function mustChooseHero(): boolean {
  if (!mustChoose(PubTab.Senior)) return false;
  const { m_aryOptionalHero: chosenHeroes } = PubData.current;
  const candidates = poolTables().candidates.filter((id) => !chosenHeroes.includes(id));
  if (candidates.length === 1) sendOptionalHero(candidates[0]);
  return candidates.length > 1;
}

/** Asks the player to make wishes if he must do so before he can draw. Returns whether wishes are missing. */
export const askForMissingWishes = (tab: PubTab): boolean => isOpenPubWish(tab, true);
