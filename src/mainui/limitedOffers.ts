import { clearActionBuyItem } from '../activity/offersLeft';
import type { ActivityInfo } from '../activity/ActivityInfo';
import { ActivityLogic } from '../activity/ActivityLogic';

// Limited offers are activities of which only one at a time has an icon on the main interface. `ActivityLogic` keeps
// the chosen one in `m_curPercentAct`.

/**
 * Chooses at random one of the limited offers in which the player can still buy something. Returns false if there is
 * none.
 */
export function chooseLimitedOffer(offerIds: readonly number[]): boolean {
  const logic = ActivityLogic.inst;
  logic.m_curPercentAct = null;
  // The offer is running or announced, and the player has not bought everything.
  const canBuy = ({ activityId: id }: ActivityInfo) =>
    (logic.isStart(id) || logic.isNotice(id)) && ActivityLogic.isActionBuyState(id);
  const offers = offerIds
    .map((id) => logic.getData(id))
    .filter((activity): activity is ActivityInfo => !!activity)
    .filter(canBuy);
  const offer = drawOffer(offers);
  if (!offer) return false;
  logic.m_curPercentAct = offer;
  // The next choice finds out again what the player can still buy.
  forgetOtherOffers(offer);
  return true;
}

/**
 * `isActionBuyState` stores for each offer whether the player can still buy something. Keeps only the result for the
 * chosen offer, so that the next choice checks the others again.
 */
function forgetOtherOffers({ activityId }: ActivityInfo): void {
  clearActionBuyItem();
  // Stores the result again.
  ActivityLogic.isActionBuyState(activityId);
}

/** Chooses one of the offers at random. An offer with a higher `percent` is chosen more often. */
function drawOffer(offers: ActivityInfo[]): ActivityInfo | undefined {
  const weightOf = (offer: ActivityInfo) => offer.temActivityDefine.percent || 0;
  let remainingWeight = Math.random() * offers.reduce((sum, offer) => sum + weightOf(offer), 0);
  return offers.find((offer) => {
    if (weightOf(offer) >= remainingWeight) return true;
    remainingWeight -= weightOf(offer);
    return false;
  });
}
