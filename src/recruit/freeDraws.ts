import { numberSetting } from '../core/numberSetting';
import { CharData } from '../player/CharData';
import { BuyType } from './BuyType';
import { FREE_COMMON } from './poolRules';
import { eventOf } from './openPools';
import { PubData } from './PubData';
import { PubTab } from './PubTab';
import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';

// Some pools allow a free draw from time to time.

const FREE_COMMON_LEFT_TEXT = 702222;

/** Whether the next draw is free. Draws of ten never are. */
export function isFree(tab: PubTab, buyType: number = BuyType.ONE): boolean {
  const data = PubData.current;
  if (buyType !== BuyType.ONE || !data.hasArrived) return false;
  const isWaitOver = !getFreeTime(tab);
  switch (tab) {
    case PubTab.Senior:
      return isWaitOver;
    case PubTab.Normal:
      return isWaitOver && data.m_nJiuUsedFreeValue < numberSetting(FREE_COMMON);
    case PubTab.CROSS_SERVER: {
      // Until the server has sent the time, `isWaitOver` is true.
      const isTimeKnown = nextFreeDrawAt(tab) > 0;
      return isWaitOver && isTimeKnown;
    }
    default:
      return false;
  }
}

/** Seconds until the next free draw. */
export function getFreeTime(tab: PubTab, buyType: number = BuyType.ONE): number {
  if (buyType !== BuyType.ONE) return 0;
  return Math.max(nextFreeDrawAt(tab) - CharData.getCurServerTime(), 0);
}

/** Server time of the next free draw; 0 until the server has sent it. */
function nextFreeDrawAt(tab: PubTab): number {
  if (tab === PubTab.Normal) return PubData.current.jiuRecruitTime;
  if (tab === PubTab.CROSS_SERVER) return eventOf(tab)?.mapOtherInfo.free ?? 0;
  return PubData.current.getRecruitFreeTime(tab);
}

/** Text about free draws: how many are left, or when the next one is possible. Empty for the pools of events. */
export function freeDrawText(tab: PubTab): string {
  const secondsLeft = getFreeTime(tab);
  const countdown = ComFunConfig.frameTime(secondsLeft);
  switch (tab) {
    case PubTab.Normal: {
      if (secondsLeft > 0) return TemplateReader.getLanguageById(Text.NEXT_FREE_DRAW, [countdown]);
      const freeDraws = numberSetting(FREE_COMMON);
      const freeDrawsLeft = freeDraws - PubData.current.m_nJiuUsedFreeValue;
      return TemplateReader.getLanguageById(FREE_COMMON_LEFT_TEXT, [freeDrawsLeft, freeDraws]);
    }
    case PubTab.Senior:
      return isFree(tab)
        ? TemplateReader.getLanguageById(Text.FREE_NOW)
        : TemplateReader.getLanguageById(Text.FREE_IN, [countdown]);
    default:
      return '';
  }
}
