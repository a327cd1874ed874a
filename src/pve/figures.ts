import { ComFunConfig } from '../core/ComFunConfig';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiObject } from '../engine/ui/UiObject';

const rowOf = (hero: number | string) => TemplateReader.getTemplateById(TemplateReader.HERO, hero);

/** A leader of the enemies, where his picture stands well. */
export function showEnemy(place: UiObject, hero: number | string, moves = true): void {
  const [x = 0, y = 0] = splitPlaces(rowOf(hero)?.deviationMo, ':').map(Number);
  ComFunConfig.createHeroSpineAni(place, null, hero, moves, false, { x, y });
}

/** One of two who face each other: the place on the right turns him round. */
export function showDuellist(place: UiObject, hero: number | string, moves: boolean): void {
  const [turned, x = 0, y = 0] = splitPlaces(rowOf(hero)?.deviationDf, ':').map(Number);
  ComFunConfig.createHeroSpineAni(place, null, hero, moves, false, { x, y, turned: turned === 1 });
}
