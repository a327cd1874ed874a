import { type Prop, readProps, sumProps } from '../../core/readProps';
import { splitList, splitPlaces } from '../../core/splitList';
import { chapterOf } from '../trials/trialRules';

/** Rules of the western campaign, shared with the game server. */

const FIRST_STAGE = 101;
export const MOST_GUARDS = 5;
const FULL_SECURITY = 100;

/** Number of a stage in its chapter: 5 for stage 205. */
export const numberInChapter = (stage: number): number => stage % 100;

type Exists = (stage: number) => boolean;

/**
 * The stage (battle) after `last`, the stage won last (0 for none). If there is no further stage: `last` itself, or
 * with `isBeyond` a higher number.
 */
export function followingStage(last: number, exists: Exists, isBeyond = false): number {
  if (!last) return FIRST_STAGE;
  if (exists(last + 1)) return last + 1;
  const nextChapter = 100 * (chapterOf(last) + 1);
  if (exists(nextChapter + 1)) return nextChapter + 1;
  return isBeyond ? nextChapter + numberInChapter(last + 1) : last;
}

/** The first chapter that the player has not passed. */
export const reachedChapter = (record: number, exists: Exists): number =>
  chapterOf(followingStage(record, exists, true));

interface StageRow {
  id: number;
  buff: string;
}

/** Stages (battles) that the run has passed and whose buff offer the player has not answered yet, in order. */
export const waitingOffers = <Row extends StageRow>(rows: readonly Row[], settled: number, passed: number): Row[] =>
  rows.filter(({ id, buff }) => buff && id > settled && id <= passed).sort((a, b) => a.id - b.id);

type PropOf = (buff: number) => unknown;

/**
 * Sum of the attributes that the player has chosen in a run. After some stages (battles) he is offered three buffs.
 * `choices` holds his choice by stage: 1 to 3, or 0 for none.
 */
export function ownBuffs(choices: Record<number, number>, offerOf: (stage: number) => unknown, propOf: PropOf): Prop[] {
  const chosenBuffs = Object.entries(choices).map(([stage, choice]) => {
    const offeredBuffs = splitPlaces(offerOf(Number(stage)));
    return Number(offeredBuffs[choice - 1] ?? 0);
  });
  return sumProps(chosenBuffs.filter((buff) => buff > 0).flatMap((buff) => readProps(propOf(buff))));
}

/**
 * Security of a chapter in per cent: the strength of its guards compared with `needed`. Low security makes the enemies
 * stronger.
 */
export const securityOf = (strength: number, needed: number): number =>
  needed > 0 ? Math.min(FULL_SECURITY, Math.floor((FULL_SECURITY * strength) / needed)) : FULL_SECURITY;

interface ChapterRow {
  id: number;
  power: number;
  buff: number | string;
}

/**
 * Attributes that enemies gain or lose: each passed chapter strengthens them if its security is below `goal`, and
 * weakens them if it is above. With a goal of 60, a chapter with a security of 40 gives them 20 per cent of its buff;
 * with a security of 100, they lose 40 per cent of it.
 */
export function enemyBuffs(
  chapters: readonly ChapterRow[],
  firstNotPassed: number,
  guardStrengthOf: (chapter: number) => number,
  propOf: PropOf,
  goal: number,
): Prop[] {
  const passedWithBuff = chapters.filter(({ id, buff }) => id < firstNotPassed && Number(buff) > 0);
  const changes = passedWithBuff.flatMap(({ id, power: neededStrength, buff }) => {
    const security = securityOf(guardStrengthOf(id), neededStrength);
    // Negative if the chapter weakens the enemies.
    const gainedShare = (goal - security) / FULL_SECURITY;
    return readProps(propOf(Number(buff))).map((prop) => multiply(prop, gainedShare));
  });
  return sumProps(changes).filter(({ share, flat }) => share || flat);
}

function multiply({ key, kind, share, flat }: Prop, factor: number): Prop {
  return { key, kind, share: Math.round(share * factor), flat: Math.round(flat * factor) };
}

/** Reads "1:3001:3004,2:3002": the uids of the guards by chapter. */
export function readGuards(text: string): Map<number, number[]> {
  const teams = splitList(text).map((team) => team.split(':').map(Number));
  return new Map(
    teams.filter(([chapter]) => chapter > 0).map(([chapter, ...uids]) => [chapter, uids.filter((uid) => uid > 0)]),
  );
}
