/*
 * Creates a star and hands it to the inherited `fly` with the position of the prosperity icon; if
 * no star can be created, nothing flies.
 */
import { ManageBasis } from '../../core/ManageBasis';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { HomeFlight } from './HomeFlight';

/** Animation of a star that flies to the button of prosperity. */
export class PoolBoomController extends HomeFlight {
  setData(key: string, from: UiObject): void {
    this.data = key;
    const star = UiPackage.create('MainInterface', 'icon_boom');
    if (!star) return;
    const { MainInterface } = ManageBasis.classes;
    // The icon is looked up only when this callback runs; a missing one skips the animation.
    const animateButton = () => MainInterface.getBoomIcon()?.getTransition('t_fly').play();
    this.fly(star, from, MainInterface.getBoomIconPos(), animateButton);
  }
}
