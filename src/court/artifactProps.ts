import { splitList } from '../core/splitList';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { attributesAt } from './artifactLevels';
import { addProp, ARTIFACTS, artifactSums, SITES, type Sums } from './artifactRules';
import { stoneAt } from './ownArtifacts';

export const artifactRow = (id: number): RowOf<'TempleWeapon'> | undefined =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id);

export const isReached = (id: number): boolean => CharData.lv >= getArtiLvById(id);

export function getArtiLvById(artifact: number): number {
  return artifactRow(artifact)?.needlv ?? Infinity;
}

/** Attributes that an artifact and the stones in it give. */
export function getArtifactProp(artifact: number): Sums {
  const row = artifactRow(artifact);
  if (!row) return new Map();
  const stones = SITES.flatMap((site) => stoneAt(artifact + site) ?? []);
  return artifactSums(
    row,
    stones.map(({ funid, temItem }) => ({ kind: funid, data: temItem.data })),
  );
}

/** Sum of the attributes that several artifacts give. Artifacts that the player has not unlocked are left out. */
export function getArenaArtifact(artifacts: readonly number[]): ReturnType<typeof transProp> {
  const sums: Sums = new Map();
  for (const id of artifacts.filter(isReached))
    for (const [key, { per, base }] of getArtifactProp(id))
      addProp(sums, `${key.split(':')[0]}_${per}_${base}`, key.split(':')[1]);
  return transProp(sums);
}

/** Attributes that the shared level `lv` and the unlocked artifacts themselves give, without stones. */
export function getFundProp(lv: number): ReturnType<typeof transProp> {
  const sums: Sums = new Map();
  const texts = attributesAt(lv);
  for (const id of ARTIFACTS.filter(isReached)) texts.push(...splitList(artifactRow(id)?.prop));
  for (const text of texts) addProp(sums, text);
  return transProp(sums);
}

export function transProp(sums: Sums): [{ per: number; base: number }, string][] {
  return [...sums].map(([name, sum]) => [sum, name]);
}

/** Always -1, which means "same id": the skill of an artifact keeps its id at every level. */
export function getSkillByLevelID(_artifact: number, _level: number): number {
  return -1;
}
