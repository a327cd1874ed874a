/** A grade with its range of scores. The top grade has no upper limit: its `rankmax` is -1. */
export interface Grade {
  id: number;
  rankmin: number;
  rankmax: number;
}

export const TEAMS = 3;
/** Score of a new player. */
export const FIRST_SCORE = 1000;

/** The grade of a player with this score. */
export function gradeOf<G extends Grade>(grades: readonly G[], score: number): G {
  const gradeWithScore = grades.find(({ rankmin, rankmax }) => rankmin <= score && score <= rankmax);
  if (gradeWithScore) return gradeWithScore;
  // The top grade has no upper limit, so the search above never finds it.
  const topGrade = grades[grades.length - 1];
  return score >= topGrade.rankmin ? topGrade : grades[0];
}

export enum MissionType {
  FOUGHT = 1,
  GRADE = 2,
  WON = 3,
}

export interface Mission {
  id: number;
  type: number;
  /** Number of matches that the mission needs, or the id of the grade to reach. */
  target: number;
}

/** A player's progress in the current season of the God of War contest. */
export interface Progress {
  fought: number;
  won: number;
  highScore: number;
}

/** Whether a player has fought or won enough matches for a mission, or has reached the grade that it asks for. */
export function isReached(
  { type, target }: Mission,
  grades: readonly Grade[],
  { fought, won, highScore }: Progress,
): boolean {
  if (type === MissionType.GRADE) {
    const neededGrade = grades.find(({ id }) => id === target);
    return !!neededGrade && highScore >= neededGrade.rankmin;
  }
  const matches = type === MissionType.FOUGHT ? fought : won;
  return matches >= target;
}

/** Reads teams from "1,2,3,-1,4,5:…": uids by place, -1 for an empty one. */
export const readTeams = (text: string): number[][] =>
  text ? text.split(':').map((team) => team.split(',').map(Number)) : [];
export const teamsText = (teams: readonly (readonly (number | string)[])[]): string =>
  teams.map((team) => team.join(',')).join(':');
