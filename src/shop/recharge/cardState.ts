import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { GloryState } from '../../activity/privilegeRules';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { daysLeft, LIFE, renewalRefusal, WEEK } from './cardRules';
import { type Product, RechargeLogic } from './RechargeLogic';

// State of the player's cards (paid subscriptions). The first week of the week card can be free: the server offers it,
// or gives it as a privilege.

export const remainingDays = ({ expire }: Product): number => daysLeft(expire, CharData.time);

/** Whether this week card is in its free first week. */
function isInFirstWeek(card: Product): boolean {
  return card.fun === WEEK && remainingDays(card) > 0 && card.expire === RechargeLogic.FirstTime;
}

/** Whether the player has bought this card and it still runs. The free first week does not count. */
export function isOwned(card: Product): boolean {
  return card.fun === LIFE ? card.count > 0 : remainingDays(card) > 0 && !isInFirstWeek(card);
}

/** Whether the week card is shown with a free week. The server offers a free week only while `IsFirst` is 0. */
export function hasFreeWeek(weekCard: Product): boolean {
  if (RechargeLogic.IsFirst) return false;
  const { stateRYTX, isGetPrerogative } = ActivityPrivilegeLogic.inst.m_data;
  const isPrivilegeGift = stateRYTX === GloryState.RUNNING && isGetPrerogative === 1;
  return !remainingDays(weekCard) || (isInFirstWeek(weekCard) && isPrivilegeGift);
}

/** Text that says why the player cannot renew a card yet; 0 if he can buy it. */
export function refusalFor(card: Product): TextId {
  if (!isOwned(card)) return 0;
  return renewalRefusal(card.fun, remainingDays(card), TemplateReader.getGameConfig(Setting.CARD_RENEWAL));
}
