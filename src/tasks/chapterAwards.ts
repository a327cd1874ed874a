import { ChapterState, chapterState } from './chapterTrack';
import { GuideMissionLogic } from './GuideMissionLogic';
import { type GuideMissionRow, MissionState, isFinal } from './missionRows';

export interface ChapterWithAward {
  row: GuideMissionRow;
  state: ChapterState;
}

/** The chapters with a big award, in order. Their states say which awards can be claimed. */
export function chaptersWithAward(): ChapterWithAward[] {
  const { arySatage: lastChapterFirst } = GuideMissionLogic;
  const chapters = [...(lastChapterFirst ?? [])].reverse();
  const currentChapter = GuideMissionLogic.currentChapter?.gp ?? 0;
  const claimedChapters = GuideMissionLogic.getMissionAryStage();
  // The player need not claim the last mission of the current chapter before its award.
  const isFinalClaimable = () =>
    GuideMissionLogic.getMissionArrInfo().some(
      ({ defId, state }) => isFinal(defId) && state === MissionState.CLAIMABLE,
    );
  const isCurrentCompleted = GuideMissionLogic.isFinalUnlocked && isFinalClaimable();
  return chapters.map((row) => ({
    row,
    state: chapterState(row.gp, currentChapter, claimedChapters, isCurrentCompleted),
  }));
}

export const hasAward = (): boolean => chaptersWithAward().some(({ state }) => state === ChapterState.CLAIMABLE);
