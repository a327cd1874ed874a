import { DAY } from '../../core/day';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { GameDataConfig } from '../../core/GameDataConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { HeroDataClass, HeroUnionTrack } from './HeroDataClass';
import { baseQuality, ownSouls } from './heroSouls';
import { getHeroByUid } from './ownHeroes';
import { UNION_STAR } from './rules';

// Unions: the four upgrade lines of a hero. He raises each by levels, and each level by steps, for souls.

type Id = number | string;

/** Whether the player has enough souls for the next step of the hero's most advanced union (upgrade line). */
export function isUnionRedP(hero: HeroDataClass): boolean {
  const nextStep = hero.star >= UNION_STAR && nextUnion(hero, hero.heroActUnion);
  if (!nextStep) return false;
  const neededSouls = unionSouls(nextStep, hero.id);
  return neededSouls > 0 && ownSouls(hero.id) >= neededSouls;
}

export function unionRow({ type, lv, num }: HeroUnionTrack) {
  return TemplateReader.getTemplateById(TemplateReader.HERO_UNION, 10000 * type + 100 * lv + num);
}

/** Type of the union (upgrade line) whose skill the hero uses in battle, 0 for none. */
export function unionInForce({ heroUnion, heroActUnion }: Pick<HeroDataClass, 'heroUnion' | 'heroActUnion'>): number {
  const track = heroUnion.find(({ type }) => type === heroActUnion);
  return track && Number(unionRow(track)?.skill) ? heroActUnion : 0;
}

/** Whether all four unions of the hero have reached their last step. */
export function getAllUnionCanUp(hero: HeroDataClass): boolean {
  return hero.heroUnion.every(({ type }) => !nextUnion(hero, type));
}

/** Number of souls that the next step of a union (upgrade line) costs this hero. */
export function unionSouls({ count }: { count: unknown }, heroId: Id): number {
  // "number,number,…": the last one is for the highest quality.
  const soulsByQuality = String(count).split(',');
  const qualitiesBelowHighest = GameDataConfig.HERO_QUALITY_SSS - baseQuality(heroId);
  return Number(soulsByQuality[soulsByQuality.length - 1 - qualitiesBelowHighest]) || 0;
}

/** Table row of the next step of a union; undefined after the last step. */
export function nextUnion(hero: HeroDataClass, type: number) {
  const union = hero.heroUnion.find((entry) => entry.type === type);
  const currentStep = union && unionRow(union);
  if (!currentStep) return undefined;
  const nextOfLevel = TemplateReader.getTemplateById(TemplateReader.HERO_UNION, currentStep.id + 1);
  return nextOfLevel ?? unionRow({ type, lv: union.lv + 1, num: 1 });
}

export function HeroUnionUp(uid: Id, type: number, level: number, step: number): void {
  const hero = getHeroByUid(uid);
  if (hero) raiseUnion(hero, type, level, step);
}

/** Sets level and step of one union. The server may send only some of a hero's unions: the others must not change. */
export function raiseUnion(hero: HeroDataClass, type: number, level: number, step: number): void {
  const track = hero.heroUnion.find((entry) => entry.type === type);
  if (!track) return;
  track.lv = level;
  track.num = step;
  hero.refreshHeroActUnion();
}

// When the player last opened the union page

/** Key in the local storage, followed by the hero's uid: when the player last opened the hero's union page. */
export const UNION_SEEN_KEY = 'local';

/**
 * Resets the stored time at which the player opened the hero's union page if it was before today. The red dot of the
 * page can then appear again.
 */
export function refreshUnionMark(uid: number): void {
  const seen = ComFunConfig.LoadLocalUserData(UNION_SEEN_KEY + uid);
  if (!seen || Number(seen) < CharData.getDayResetTime() - DAY)
    ComFunConfig.SaveLocalUserData(UNION_SEEN_KEY + uid, '0');
}

/** Stores that the player has opened the hero's union page now. Returns false if he has done this already today. */
export function saveUnionVisit(uid: number): boolean {
  const key = UNION_SEEN_KEY + uid;
  if (Number(GameLocalStorage.getItem(key))) return false;
  GameLocalStorage.setItem(key, String(CharData.time));
  return true;
}
