import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';

export type GuideMissionRow = RowOf<'GuideMission'>;

export type GuideMission = Reply<'ProtoMission_MissionGetGuideMissionInfoReq'>['infos'][number];

export enum MissionState {
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

/** The id of a mission is 1000 * chapter + number. Number 0 is the chapter itself, number 999 its last mission. */
export const IDS_PER_CHAPTER = 1000;
const FINAL_MISSION = 999;

/** Reads the column `param`: "kind:city:goal". */
const readParam = (row: GuideMissionRow | null | undefined): number[] => (row?.param ?? '').split(':').map(Number);

/** Number of what the mission asks for, such as a battle or a harvest. */
export const kindOf = (row: GuideMissionRow | null | undefined): number => readParam(row)[0];

/** How often the player must do what the mission asks for; 0 if this is not counted. */
export const goalOf = (row: GuideMissionRow | undefined): number => readParam(row)[2] || 0;

export function missionRow(id: number): GuideMissionRow | undefined {
  return TemplateReader.getTemplateById(TemplateReader.GUIDEMISSION, id);
}

/** Whether the id is that of a chapter itself. Its row has the title and the big award of the chapter. */
export function isChapter(id: number): boolean {
  return id % IDS_PER_CHAPTER === 0;
}

/** Whether the id is that of the last mission of a chapter, which is unlocked when all others are claimed. */
export function isFinal(id: number): boolean {
  return id % IDS_PER_CHAPTER === FINAL_MISSION;
}

/** Sorts missions as in their table. */
export function sortMission(a: GuideMission, b: GuideMission): number {
  const placeInTable = ({ defId }: GuideMission) => missionRow(defId)?._temSort_ ?? Infinity;
  return placeInTable(a) - placeInTable(b) || a.defId - b.defId;
}
