import { artifactOf, artifactSums, ARTIFACTS, isSkillStone, propText } from '../../src/court/artifactRules';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { readProps } from '../../src/core/readProps';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Player } from '../core/Player';
import { memoize, row, table } from '../core/tables';

// The artifacts of a player. All of them have one level. Each has sockets ("sites") for stones, stars, and attributes
// that the player refines. `artifacts` has the requests.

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
