/*
 * Fills one tab in the list of rankings with its name, two pictures, a state page and a countdown.
 * State and countdown come from one reading of the server's clock, so they cannot disagree.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import type { RankingTab as Tab } from './entryTexts';
import { RankPhase, rankPhase, settlesAt, spanOf } from './openRankTimes';

export type TabItem = UiOf<'Rank/OpenRank.lst_tab_item'>;
const SECONDS_ENDING_SOON = DAY;

/** Pages of a tab's controller `c_state`. */
enum TabState {
  CLOSED,
  RUNS,
  ENDS_SOON,
  SETTLED,
}

/** Draws the tab of a ranking, with the time until its ranks become final. */
export function onRenderTabItem(item: TabItem, tab: Tab, event: ReturnType<typeof spanOf>): void {
  const now = CharData.getCurServerTime();
  const secondsLeft = settlesAt(tab, event) - now;
  item.name = `ranking_${tab.ranktype}`;
  item.getChild('text_tab').text = tab.name;
  item.getChild('lod_icon').url = pictureOf(tab.icon);
  item.getChild('log_icon2').url = pictureOf(tab.icon2);
  item.setPage('c_state', tabState(rankPhase(tab, event, now), secondsLeft));
  // Rounded up, so a running ranking with 0.4 seconds left still shows 1. Once the ranks are final
  // the difference is zero or negative, and the countdown stays at 0.
  item.getChild('text_time').text = ComFunConfig.frameTime(Math.ceil(Math.max(secondsLeft, 0)));
}

/**
 * The phase is checked before the time, because a short ranking may have less than a day left
 * before it even opens. Exactly one day left still counts as RUNS.
 */
function tabState(phase: RankPhase, secondsLeft: number): TabState {
  if (phase === RankPhase.CLOSED) return TabState.CLOSED;
  if (phase === RankPhase.SETTLED) return TabState.SETTLED;
  return secondsLeft < SECONDS_ENDING_SOON ? TabState.ENDS_SOON : TabState.RUNS;
}

export const pictureOf = (name: string) => (name ? ResConfig.getActivityRankIcon(name) : '');
