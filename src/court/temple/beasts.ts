import { ComFunConfig } from '../../core/ComFunConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';

type Beast = RowOf<'Horse'>;

/** Rule in the column `isShow`: the value 1003 lists a beast after the server has been merged three times. */
const AFTER_MERGES_RULE = 1;
const RULE_FACTOR = 1000;

export const beastRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSE, id);
/** Whether the player has no beast yet. */
export const hasNoBeast = (): boolean => !CharData.mount.Act.length;
/** A step of the evolution that all beasts share. Steps are counted through all tiers, from 1. */
export const stepRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.HORSELV, id);
export const starOf = (id: number): number => CharData.mount.mountStar[id] ?? 0;
export const skillIds = (beast: Beast): string[] => (beast.sk.split(':')[1] ?? '').split('|');

export function extraSkill(id: number, star: number) {
  const all = ComFunConfig.getHorseExtraskill(id) ?? [];
  return ComFunConfig.getSkillByStar(star, all) ?? all[0];
}

export const activationItem = ({ assembleItem }: Beast) => Number(assembleItem.split(':')[1]) || 0;
export const itemsNeeded = ({ quality }: Beast) => CharData.getHorseActiveNeedNum(0, quality);
export const isActive = ({ id }: Beast) => CharData.mount.Act.includes(id);
export const canActivate = (beast: Beast) =>
  !isActive(beast) && activationItem(beast) > 0 && BagData.inst.getItemNum(activationItem(beast)) >= itemsNeeded(beast);

/**
 * Whether a beast is listed. Some are hidden until the player owns one of their items, or until the server has been
 * merged often enough.
 */
function isListed(beast: Beast): boolean {
  const hasRule = beast.isShow >= RULE_FACTOR;
  if (!hasRule) return beast.isShow === 1;
  // 1003: after three merges.
  const rule = Math.floor(beast.isShow / RULE_FACTOR);
  const mergesNeeded = beast.isShow % RULE_FACTOR;
  if (rule !== AFTER_MERGES_RULE) return false;
  return BagData.inst.getItemNum(activationItem(beast)) > 0 || CharData.m_hefutimes >= mergesNeeded;
}

/** Sort key in this order: beasts that can be activated now, the ridden beast, other active beasts, all others. */
function sortKey(beast: Beast): number {
  if (canActivate(beast)) return 0;
  if (beast.id === CharData.mount.Sel) return 1;
  return isActive(beast) || !activationItem(beast) ? 2 : 3;
}

/** All listed beasts in the order of `sortKey`. */
export const listedBeasts = (): Beast[] =>
  TemplateReader.getTemplateArray(TemplateReader.HORSE)
    .filter(isListed)
    .sort((a, b) => sortKey(a) - sortKey(b) || a.id - b.id);
