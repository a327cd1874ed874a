import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiObject } from '../../engine/ui/UiObject';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { GameUI } from '../../ui/framework/GameUI';

/**
 * Longest flight in milliseconds per pixel of distance. Each picture takes a random part of this time, so that several
 * pictures arrive one after the other.
 */
const MS_PER_UNIT = 1.5;

/** Animation of a star or a harvested resource that flies from a building to the main interface. */
export abstract class HomeFlight extends ComponentBasis {
  /** Lets a copy of a picture fly from the place of `from` to `to`, and then calls `arrive`. */
  protected fly(picture: UiObject, from: UiObject, to: { x: number; y: number }, arrive: () => void): void {
    GameUI.noticeLayer.addChild(this);
    picture.touchable = false;
    picture.setPivot(from.pivotX, from.pivotY);
    picture.setScale(from.stageScale, from.stageScale);
    const start = from.localToStage();
    picture.setXY(start.x, start.y);
    this.addChild(picture);
    const distance = Math.hypot(to.x - start.x, to.y - start.y);
    const end = () => {
      this.dispose();
      arrive();
    };
    // Pictures that start together fly at different speeds, so they arrive one after the other.
    Tween.to(picture, { x: to.x, y: to.y }, distance * Math.random() * MS_PER_UNIT, undefined, Callback.of(this, end));
  }
}
