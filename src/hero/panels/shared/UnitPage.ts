import { GameEventManager } from '../../../core/GameEventManager';
import { timer } from '../../../engine/Timers';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiObject } from '../../../engine/ui/UiObject';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { ComponentBasis } from '../../../ui/framework/ComponentBasis';

/** What a page may ask of the window around it. */
export interface PageHost {
  /** Nothing in the window can be pressed until every owner has let go; hiding lets go of all. */
  lock(owner: object): void;
  unlock(owner: object): void;
  /** Covers the window while talents rise; a tap on it skips. */
  readonly talentMask: UiObject;
}

/** A page of the hero and troop window. It is made once, and fed again whenever something it shows has changed. */
export abstract class UnitPage<Unit, K extends string = string> extends ComponentBasis<K> {
  /** The tutorial finds a page by its `name`. */
  constructor(
    name: string,
    component: string,
    protected readonly host: PageHost,
  ) {
    super();
    this.name = name;
    this.opaque = false;
    this.m_comBase = UiPackage.create('Hero3', component) as UiComponent<K>;
    this.addChild(this.m_comBase);
  }

  /** `mode` tells what has happened; none when the player has just come here. */
  abstract setData(unit?: Unit, mode?: number | boolean): void;

  /** The items of the player have changed. */
  refreshItem?(): void;

  /** Silver or another value of the player has changed. */
  UpdataSilver?(): void;

  /** The window has closed. */
  override onHide(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }
}
