/*
 * Places a ready-made view above a point and plays its transition, whose end runs `clean`, which
 * detaches the view and pools the instance for another `show`.
 */
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { ComponentName } from '../../engine/ui/UiShapes';
import { BattleDis } from './BattleDis';

/** The name of a skill, which plays one animation and disappears. */
export abstract class SkillBanner<K extends ComponentName> extends BattleDis<UiOf<K>> {
  private readonly playEndHandle = Callback.of(this, this.clean, [], false);
  private readonly view: UiComponent;

  constructor(
    component: string,
    private readonly movement: string,
  ) {
    super();
    this.view = UiPackage.create('Battle', component) as UiComponent;
    this.view.touchable = false;
    this.disobject = this.view as UiOf<K>;
  }

  protected show(parent: UiComponent, x: number, y: number, speed = 1): void {
    // `x` and `y` mark the bottom centre: a 200 by 50 view shown at (300, 400) gets its corner at
    // (200, 350).
    this.view.setXY(x - this.view.width / 2, y - this.view.height);
    parent.addChild(this.view);
    this.markInUse();
    const movement = this.view.findTransition(this.movement)!;
    movement.timeScale = speed;
    movement.play(this.playEndHandle);
  }

  clean(): void {
    // Without this check, a repeated call would put the same instance into the pool twice.
    if (!this.markUnused()) return;
    this.view.findTransition(this.movement)!.stop(true, false);
    this.view.removeFromParent();
    // The key is the concrete subclass's name, so subclasses don't share instances.
    Pool.recover(this.constructor.name, this);
  }
}
