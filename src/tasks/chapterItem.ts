import { splitList } from '../core/splitList';
import type { UiOf } from '../engine/ui/UiComponent';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ChapterWithAward } from './chapterAwards';
import { ChapterState } from './chapterTrack';
import { GuideMissionLogic } from './GuideMissionLogic';
import { MissionState } from './missionRows';

/** Pages of the controller `c_style` of a progress bar. */
enum BarStyle {
  FIRST_OF_GROUP,
  CONTINUED,
}

/**
 * Draws a chapter on the road with the big awards: its award, its state, and a part of the road as progress bar.
 * `place` is the chapter's place in the group of five that is shown together.
 */
export function drawChapter(
  item: UiOf<'GuideMission/Com_Rewards_Item.list_reward_item'>,
  { row, state }: ChapterWithAward,
  place: number,
): void {
  ComSlot.setComSlot(item.getChild('btn_item'), splitList(row.bigAward)[0]).setOnClick(false);
  // `describe` is a text such as "Chapter 1: Millbrook".
  const [number, name = ''] = row.describe.split(':');
  item.getChild('text_title').text = number;
  item.getChild('text_des').text = name.trim();
  item.setPage('c_type', state);

  // The bar shows how many missions of the current chapter are claimed. The bars of other chapters are full or empty.
  const bar = item.getChild('bar_reward');
  bar.setPage('c_style', place === 0 ? BarStyle.FIRST_OF_GROUP : BarStyle.CONTINUED);
  const isCurrentChapter = GuideMissionLogic.currentChapter?.gp === row.gp;
  if (isCurrentChapter) {
    const missions = GuideMissionLogic.ordinaryMissions;
    bar.max = missions.length;
    bar.value = missions.filter((mission) => mission.state === MissionState.CLAIMED).length;
  } else {
    const isCompleted = state === ChapterState.CLAIMED || state === ChapterState.CLAIMABLE;
    bar.max = 1;
    bar.value = Number(isCompleted);
  }
}
