import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import type { UiObject } from '../../engine/ui/UiObject';

// The picture in the dialog of the demon army: heroes of players on the left, demons on the right. Their places are
// invisible elements of the picture.

/** Number of players' heroes in the picture. */
const FIGURE_COUNT = 12;
/** Id of the hero who leads the demons. */
const DEMON_KING = 8015;
/** Directions in which the figures look. */
const RIGHT = 2;
const LEFT = 6;

/** Places the heroes of players on the left of the picture, and the demons on the right. */
export function buildScene(scene: UiComponent, heroes: readonly (number | string)[]): GameAniBase[] {
  const figures: GameAniBase[] = [];
  for (let i = 0; i < FIGURE_COUNT; i++)
    figures.push(addFigure(scene, scene.findChild(`point_${i + 1}`)!, heroes[i], RIGHT));
  for (const marker of demonMarkers(scene)) {
    const { data: demonId } = marker;
    figures.push(addFigure(scene, marker, Number(demonId), LEFT, ResConfig.ANI_ENEMY));
  }
  const facingLeft = { x: 0, y: 0, turned: true };
  const [isAnimated, isInList] = [true, false];
  ComFunConfig.createHeroSpineAni(scene.findChild('lod_boss')!, null, DEMON_KING, isAnimated, isInList, facingLeft);
  // All figures stand in front of all shadows.
  for (const figure of figures) scene.node.addChild(figure);
  // Adding the player's name and portrait again moves them in front of the figures.
  scene.addChild(scene.findChild('com_player')!);
  return figures;
}

/**
 * Creates a figure and its shadow where `marker` is. `buildScene` adds the figure to the picture. `pictures`: heroes wear
 * blue, enemies red.
 */
function addFigure(
  scene: UiComponent,
  marker: UiObject,
  heroId: number | string,
  direction: number,
  pictures: string = ResConfig.ANI_HERO,
): GameAniBase {
  const shadow = UiPackage.create('Common', 'shadow')!;
  shadow.setPivot(0.5, 0.5, true);
  shadow.setXY(marker.x, marker.y);
  shadow.setScale(marker.scaleX, marker.scaleY);
  scene.addChild(shadow);
  const figure = new GameAniBase();
  figure.position.set(marker.x, marker.y);
  figure.scale.set(marker.scaleX, marker.scaleY);
  const { UINIT_PIVOTX, UINIT_PIVOTY, UNIT_BEHAVIOR_STAND, UNIT_PLAY_FRAME_TIME } = BattleConfig;
  figure.setData(heroId, direction, UNIT_BEHAVIOR_STAND, UINIT_PIVOTX, UINIT_PIVOTY, UNIT_PLAY_FRAME_TIME, pictures);
  return figure;
}

/** Places of the demons in the picture: "boss_1", "boss_2" and so on. The `data` of each is the id of its figure. */
function demonMarkers(scene: UiComponent): UiObject[] {
  const markers: UiObject[] = [];
  let marker: UiObject | null = scene.findChild('boss_1');
  while (marker) {
    markers.push(marker);
    marker = scene.findChild(`boss_${markers.length + 1}`);
  }
  return markers;
}
