import { GameDataConfig } from '../core/GameDataConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { isSkillStone, MAX_STONE_LEVEL, acceptsKind } from './artifactRules';
import type { StoneRecord } from './ownArtifacts';

type ItemRow = RowOf<'Item'>;

/** Uid of the best stone above the level `lv`; 0 if there is none. */
export function getMaxLv(lv: number, stones: readonly StoneRecord[]): number {
  const [best] = stones.filter(({ stoneLv }) => stoneLv > lv).sort((a, b) => b.stoneLv - a.stoneLv);
  return best?.stoneUid ?? 0;
}

export function getItemData(kind: number, lv: number): ItemRow | undefined {
  const type = GameDataConfig.ITEM_TYPE_GSTONE;
  return TemplateReader.getTemplateArray(TemplateReader.ITEM, {
    type,
    funid: kind,
    level: Math.min(lv, MAX_STONE_LEVEL),
  })[0];
}

/** All god stones that teach a skill. Their `data` holds country and skill level. */
export function getStoneD(): ItemRow[] {
  return TemplateReader.getTemplateArray(TemplateReader.ITEM).filter(
    ({ type, funid }) => type === GameDataConfig.ITEM_TYPE_GSTONE && isSkillStone(funid),
  );
}

export function getStoneData(country: number, lv: number, rows: readonly ItemRow[]): ItemRow | undefined {
  return rows.find((row) => row.level === lv && Number(row.data.split(':')[0]) === country);
}

/** Comparison function that puts the stones with the highest level first. */
export function sortStone(a: StoneRecord, b: StoneRecord): number {
  return b.stoneLv - a.stoneLv || a.funid - b.funid || b.stoneExp - a.stoneExp || a.stoneUid - b.stoneUid;
}

/**
 * The site of an artifact that the player has selected: its artifact, its number, the kinds of stones that fit, and the
 * level of its stone. `sortFunidStone` uses them.
 */
export const selectedSite = { selectedTempleArtifact: 0, selectedSelected: 0, selectedFunid: '', selectedStoneLv: 0 };

/** Sort order: stones that would improve the selected site come before all others. */
export function sortFunidStone(a: StoneRecord, b: StoneRecord): number {
  const { selectedFunid, selectedStoneLv } = selectedSite;
  const improves = ({ funid, stoneLv }: StoneRecord) => acceptsKind(selectedFunid, funid) && stoneLv > selectedStoneLv;
  const isFirstBetter = improves(a);
  if (isFirstBetter !== improves(b)) return isFirstBetter ? -1 : 1;
  return sortStone(a, b);
}

/** Whether a stone of this kind fits into a site, which accepts the kinds `itype`. */
export function getThisStoneType(itype: unknown, kind: number, _artifact = 0, _site = 0): boolean {
  return acceptsKind(itype, kind);
}

export const getThisStoneTypeByMap = getThisStoneType;
