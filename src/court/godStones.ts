import { GameDataConfig } from '../core/GameDataConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { isSkillStone, MAX_STONE_LEVEL } from './artifactRules';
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
