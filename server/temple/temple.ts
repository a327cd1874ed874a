import { artifactOf, artifactSums, ARTIFACTS, isSkillStone, propText } from '../../src/court/artifactRules';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { splitList } from '../../src/core/splitList';
import { readProps } from '../../src/core/readProps';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Player } from '../core/Player';
import { memoize, row, table } from '../core/tables';

// What players have in the temple: artifacts, god beasts and the war drum. The files of these have the requests and
// bonuses.

// Artifacts of a player

/** A stone that strengthens an artifact. */
interface Stone {
  kind: number;
  level: number;
  exp: number;
}

interface Artifacts {
  level: number;
  /** Uid of the newest stone. */
  last: number;
  stones: Record<string, Stone>;
  /** Uid of the stone in each socket ("site") of the artifacts, by site id. */
  sites: Record<string, number>;
  /** Stars and refined attributes, by artifact id. */
  refined: Record<string, { star: number; props: Record<string, number> }>;
}

export const artifactsOf = (player: Player): Artifacts =>
  player.slice('artifacts', () => ({ level: 1, last: 0, stones: {}, sites: {}, refined: {} }));

/** Whether the player's level opens this artifact, or this socket of an artifact. */
export function isArtifactOpen(player: Player, id: number): boolean {
  const needed = row('TEMPLE_WEAPON', id);
  return !!needed && attributesOf(player)[LEVEL] >= needed.needlv;
}

export const openArtifacts = (player: Player): number[] => ARTIFACTS.filter((id) => isArtifactOpen(player, id));

export const refinedOf = (player: Player, id: number) => (artifactsOf(player).refined[id] ??= { star: 0, props: {} });

const stoneOfKind = memoize((kindAndLevel: string) =>
  [...table('ITEM').values()].find(
    ({ type, funid, level }) => type === GameDataConfig.ITEM_TYPE_GSTONE && `${funid}:${level}` === kindAndLevel,
  ),
);
export const stoneItem = ({ kind, level }: Stone) => stoneOfKind(`${kind}:${level}`);

/** The stones in the sockets of an artifact. `data` is their effect from the table `ITEM`. */
export function stonesIn(player: Player, artifact: number): (Stone & { data: string })[] {
  const { sites, stones } = artifactsOf(player);
  return Object.entries(sites)
    .filter(([site, stoneUid]) => stoneUid && artifactOf(Number(site)) === artifact)
    .map(([, stoneUid]) => stones[stoneUid])
    .map((stone) => ({ ...stone, data: stoneItem(stone)?.data ?? '' }));
}

/** The skill of an artifact. A skill stone in one of its sockets raises the level. */
export function artifactSkill(player: Player, artifact: number): { id: number; level: number } {
  const id = Number((row('TEMPLE_WEAPON', artifact)?.skill ?? '').split(':')[1]) || 0;
  const teacher = stonesIn(player, artifact).find(({ kind }) => isSkillStone(kind));
  return { id, level: 1 + Number(teacher?.data.split(':')[1] ?? 0) };
}

/**
 * Attributes that an artifact gives to all heroes, as attribute text: its own with those of its stones, those of its
 * stars, and those that the player has refined.
 */
export function artifactProps(player: Player, artifact: number): string {
  const template = row('TEMPLE_WEAPON', artifact);
  if (!template) return '';
  const { star, props } = artifactsOf(player).refined[artifact] ?? { star: 0, props: {} };
  const stars = Array.from({ length: star }, (_, i) => starRow(artifact, i + 1)?.propertyType ?? '');
  const refined = Object.entries(props).map(([key, value]) => `${key}_0_${value}_${template.data}`);
  return [propText(artifactSums(template, stonesIn(player, artifact))), ...stars, ...refined].filter(Boolean).join(',');
}

export const starRow = (artifact: number, star: number) =>
  row('TEMPLEWEPCL_UPGRADE', ((artifact / 100 - 1) * ROWS_PER_ARTIFACT + star).toString());
/** Rows of the table `TEMPLEWEPCL_UPGRADE` for each artifact. */
const ROWS_PER_ARTIFACT = 11;

/** Power that one point of an attribute counts for. */
const POWER_OF_POINT: Record<string, number> = { atk: 10, def: 5, maxhp: 1 };
/** Power that one percent of an attribute counts for. */
const POWER_OF_PERCENT = 60;

export const powerOfProps = (props: string): number =>
  Math.round(
    readProps(props).reduce(
      (sum, { key, share, flat }) => sum + flat * (POWER_OF_POINT[key] ?? 5) + (share / 100) * POWER_OF_PERCENT,
      0,
    ),
  );

// God beasts

/** A player's beasts. All of them share their tier and the levels of their skills. */
interface Beasts {
  active: number[];
  ridden: number;
  /** The tier, and the experience towards the next tier. */
  step: number;
  exp: number;
  skills: number[];
  stars: Record<string, number>;
}

export const beastsOf = (player: Player): Beasts =>
  player.slice('beasts', () => ({ active: [], ridden: 0, step: 0, exp: 0, skills: [], stars: {} }));

export const beastSkills = (id: number): number[] =>
  splitList((row('HORSE', id)?.sk ?? '').split(':')[1], '|').map(Number);

// The war drum and its scores: pieces of music whose voices the player unlocks for attribute bonuses

interface Drum {
  level: number;
  scores: Score[];
  resets: { at: number; count: number };
}

export interface Score {
  open: boolean;
  /** Number of completed steps. Ten steps make a star. */
  step: number;
  /** 1 for each voice of the current step that is unlocked, else 0. */
  voices: number[];
}

const SCORES = 6;
const VOICES = 6;
export const noVoices = (): number[] => Array.from({ length: VOICES }, () => 0);

export const drumOf = (player: Player): Drum =>
  player.slice('drum', () => ({
    level: 0,
    scores: Array.from({ length: SCORES }, (_, i) => ({ open: i === 0, step: 0, voices: noVoices() })),
    resets: { at: 0, count: 0 },
  }));

export const scoreRow = (score: number, step: number) => row('MUSICSCORE', 1000 * (score + 1) + step);

/** Fields of the login message about the beasts and the war drum. */
export function templeAtLogin(player: Player) {
  const { active, ridden, step, exp, skills, stars } = beastsOf(player);
  return {
    zhanGuLv: drumOf(player).level,
    actMountId: active,
    selMountId: ridden,
    mountIndex: step,
    mountExp: exp,
    mountSkLv: skills,
    mountStar: stars,
  };
}
