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

export function getArtifactProp(artifact: number): Sums {
  const row = artifactRow(artifact);
  const stones = SITES.flatMap((site) => stoneAt(artifact + site) ?? []);
  return row
    ? artifactSums(
        row,
        stones.map(({ funid, temItem }) => ({ kind: funid, data: temItem.data })),
      )
    : new Map();
}

export function getArenaArtifact(artifacts: readonly number[]): ReturnType<typeof transProp> {
  const sums: Sums = new Map();
  for (const id of artifacts.filter(isReached))
    for (const [name, { per, base }] of getArtifactProp(id))
      addProp(sums, `${name.split(':')[0]}_${per}_${base}`, name.split(':')[1]);
  return transProp(sums);
}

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
