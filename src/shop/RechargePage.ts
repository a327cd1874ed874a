/*
 * Builds a page around a component of the package `Recharge`, which the subclass chooses by name.
 */
import { GameEventManager } from '../core/GameEventManager';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';

/** A page of the recharge window, made when it is first shown. */
export abstract class RechargePage<K extends string = string> extends ComponentBasis<K> {
  constructor(component: string) {
    super();
    this.name = component;
    this.opaque = false;
    this.m_comBase = UiPackage.create('Recharge', component) as UiComponent<K>;
    this.addChild(this.m_comBase);
  }

  /**
   * Drops the listeners registered with this page as caller, so a subclass has to register them
   * again at each display.
   */
  override onHide(): void {
    GameEventManager.offAllCaller(this);
  }
}
