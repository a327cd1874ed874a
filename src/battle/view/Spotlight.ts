import { type Container, Sprite } from 'pixi.js';
import type { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import { type BattleAniBase } from './BattleAniBase';
import { BattleSoldierUnit } from './BattleSoldierUnit';
import type { BattleStage } from './BattleStage';
import { showPicture } from './pictures';

const DARKEN_MS = 200;
/** Opacity of the units that take no part in the skill. */
const OPACITY_OF_OTHERS = 0.35;

/**
 * Darkens the field while a skill is shown for which the battle pauses. Its casters and targets are drawn above the
 * dark layer, so that they stay bright.
 */
export class Spotlight {
  private stage!: BattleStage;
  private img_shadow: Sprite | null = null;
  /** Opacity of the dark layer. */
  readonly blackAlpha = 0.5;

  /** Darkens the field around the casters and targets of a skill. `onDark` runs when it is dark. */
  begin(
    stage: BattleStage,
    casters: readonly BattleAniBase[],
    targets: readonly BattleAniBase[],
    onDark: Callback,
  ): void {
    this.stage = stage;
    const darkLayer = this.addDarkLayer();
    for (const caster of casters) this.brightenCaster(caster);
    for (const target of targets) this.moveAboveDarkLayer(target);
    // Bright figures that are lower on the screen are drawn in front of the others.
    const figures = new Set([...casters, ...targets].flatMap(figuresOf));
    for (const figure of [...figures].sort((a, b) => a.y - b.y)) stage.mountSkLayer.node.addChild(figure);

    Tween.to(darkLayer, { alpha: this.blackAlpha }, DARKEN_MS, undefined, onDark);
    // All other figures fade: some stand in front of the bright ones, which would seem to lie on them.
    for (const layer of this.layersOfOthers) Tween.to(layer, { alpha: OPACITY_OF_OTHERS }, DARKEN_MS);
  }

  /** Brightens the field again. `moveBack` then returns each bright figure to it. */
  end(): void {
    if (this.img_shadow) {
      Tween.clearAll(this.img_shadow);
      this.img_shadow.removeFromParent();
    }
    for (const layer of this.layersOfOthers) {
      Tween.clearAll(layer);
      layer.alpha = 1;
    }
  }

  /** The layers of the units and their bars, without those that are above the dark layer. */
  private get layersOfOthers(): Container[] {
    return [this.stage.unitLayer, this.stage.midLayer.node];
  }

  /** Adds the dark layer, which is still transparent. Its edges lie outside the map, so that they stay invisible. */
  private addDarkLayer(): Sprite {
    const { battleData, mountSkLayer } = this.stage;
    const darkLayer = (this.img_shadow ??= showPicture(new Sprite(), 'bg_black'));
    darkLayer.setSize(battleData!.mapWidth + 50, battleData!.mapHeight + 50);
    darkLayer.position.set(-25, -25);
    darkLayer.alpha = 0;
    mountSkLayer.node.addChild(darkLayer);
    return darkLayer;
  }

  /** Keeps a caster bright: a troop without its health bar, a hero in his normal size. */
  private brightenCaster(caster: BattleAniBase): void {
    const isTroop = caster instanceof BattleSoldierUnit;
    this.moveAboveDarkLayer(caster, { withHealthBar: !isTroop });
    // The hero may still be enlarged by an earlier skill.
    if (!isTroop) caster.scale.set(caster.baseScale);
  }

  /** Moves a unit above the dark layer, so that it stays bright. */
  private moveAboveDarkLayer(ani: BattleAniBase, { withHealthBar = true } = {}): void {
    const { mountSkLayer, specialEffLayer } = this.stage;
    for (const figure of figuresOf(ani)) {
      mountSkLayer.node.addChild(figure);
      if (withHealthBar && figure.hpbar) specialEffLayer.node.addChild(figure.hpbar.disobject);
    }
  }
}

/** Moves a unit back below the dark layer and to its normal size. */
export function moveBack(stage: BattleStage, ani: BattleAniBase): void {
  const { unitLayer, midLayer } = stage;
  // Also resets dead figures, because they may be revived.
  const allFigures = ani instanceof BattleSoldierUnit ? ani.groupArr : [ani];
  for (const figure of allFigures) {
    if (!figure?.data) continue;
    Tween.clearAll(figure);
    figure.scale.set(figure.baseScale);
    unitLayer.addChild(figure);
    if (figure.hpbar) midLayer.node.addChildAt(figure.hpbar.disobject as Container, 0);
  }
}

/** Returns the animation itself, or those of all living soldiers of a group. */
export function figuresOf(ani: BattleAniBase): BattleAniBase[] {
  return ani instanceof BattleSoldierUnit ? ani.groupArr.filter((figure) => figure?.alive) : [ani];
}
