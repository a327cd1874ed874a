/*
 * Works out from the auction's times which moment to count down to: the start of bidding, then the
 * end.
 */
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { CharData } from '../../player/CharData';
import { AuctionData } from './AuctionData';

const ENDS_IN_TEXT = 1016020;
const BEGINS_IN_TEXT = 1016029;

/** Text and countdown for the auction's clock; null if the auction is over. */
export function auctionClock(): { caption: string; left: string; isBidding: boolean } | null {
  const { AuctionEndTime, AuctionEstimatedTime: biddingStart } = AuctionData.inst;
  const { time: now } = CharData;
  if (AuctionEndTime < now) return null;
  const isBidding = biddingStart < now;
  // Rounded up, so a started second counts in full: with the end at 1600 and now at 1599.4, 1
  // second is left.
  const secondsLeft = Math.ceil((isBidding ? AuctionEndTime : biddingStart) - now);
  return {
    caption: TemplateReader.getLanguageById(isBidding ? ENDS_IN_TEXT : BEGINS_IN_TEXT),
    left: TimeUtil.numberToTime(secondsLeft),
    isBidding,
  };
}
