/*
 * Base for pages that wrap one component from a UI package: it is created and attached at
 * construction, and hiding the page ends its listeners and timers.
 */
import { GameEventManager } from '../core/GameEventManager';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';

/** A page of the lord's window. */
export abstract class LordPage<K extends string> extends ComponentBasis<K> {
  constructor(pkg: string, component: string) {
    super();
    this.name = component;
    this.opaque = false;
    this.m_comBase = UiPackage.create(pkg, component) as UiComponent<K>;
    this.addChild(this.m_comBase);
  }

  override onHide(): void {
    // Both calls find entries by their caller, so subclasses must register with `this`.
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }
}
