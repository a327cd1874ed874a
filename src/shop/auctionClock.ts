/*
 * Picks the countdown for the auction from the current time: to the start of bidding before it, to
 * the end afterwards.
 */
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { AuctionData } from './AuctionData';

const ENDS_IN_TEXT = 1016020;
const BEGINS_IN_TEXT = 1016029;

/** Text and countdown for the auction's clock; null if the auction is over. */
export function auctionClock(): { caption: string; left: string; isBidding: boolean } | null {
  const { AuctionEndTime, AuctionEstimatedTime } = AuctionData.inst;
  const { time } = CharData;
  // The comparison is strict: at the exact end there is still a clock, with 0 seconds left, and
  // null follows after it.
  if (AuctionEndTime < time) return null;
  const isBidding = AuctionEstimatedTime < time;
  return {
    caption: TemplateReader.getLanguageById(isBidding ? ENDS_IN_TEXT : BEGINS_IN_TEXT),
    left: TimeUtil.numberToTime(Math.ceil((isBidding ? AuctionEndTime : AuctionEstimatedTime) - time)),
    isBidding,
  };
}
