import { drawHeroes, inFormation } from '../battle/npcHeroes';
import { ComFunConfig } from '../core/ComFunConfig';
import { splitPlaces } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiObject } from '../engine/ui/UiObject';

const rowOf = (hero: number | string) => TemplateReader.getTemplateById(TemplateReader.HERO, hero);

/** Shows the figure of an enemy leader. The column `deviationMo` in his table row gives its offset. */
export function showEnemy(place: UiObject, hero: number | string, moves = true): void {
  const [x = 0, y = 0] = splitPlaces(rowOf(hero)?.deviationMo, ':').map(Number);
  ComFunConfig.createHeroSpineAni(place, null, hero, moves, false, { x, y });
}

/** Shows the enemy hero who stands in front in a battle. `fight` is the name of the battle, see `drawHeroes`. */
export function showEnemyLeader(place: UiObject, fight: string): void {
  const heroes = TemplateReader.getTemplateArray(TemplateReader.HERO);
  const [leader] = inFormation(drawHeroes(heroes, fight));
  showEnemy(place, leader.id);
}

/** Shows one of two opponents who face each other. The one on the right is mirrored if his table row says so. */
export function showDuellist(place: UiObject, hero: number | string, moves: boolean): void {
  const [turned, x = 0, y = 0] = splitPlaces(rowOf(hero)?.deviationDf, ':').map(Number);
  ComFunConfig.createHeroSpineAni(place, null, hero, moves, false, { x, y, turned: turned === 1 });
}
