import type { Container } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';

interface Area {
  contains(x: number, y: number): boolean;
  /** The UI object whose whole rectangle is this area. Absent for areas of another size or shape. */
  readonly owner?: { readonly width: number; readonly height: number };
}

declare module 'pixi.js' {
  interface Container {
    /** How this node takes part in pointer events. Created on first use. */
    input?: NodeInput;
  }
}

/** The listeners and hit-test rules of one node of the display list. */
export class NodeInput extends EventDispatcher {
  /** 'none': neither the node nor its children can be hit. 'children': only the children can be hit. */
  touch: 'auto' | 'none' | 'children' = 'auto';
  /** The area that takes presses. Without it, a node that has listeners is hit on the pictures inside it. */
  area: Area | null = null;
  /** Outside of this area neither the node nor its children can be hit. */
  clip: Area | null = null;
  /** The list that this node is a row of, if any. */
  list: Container | null = null;

  private innerListeners: EventDispatcher | null = null;

  static of(node: Container): NodeInput {
    return (node.input ??= new NodeInput());
  }

  /**
   * Listeners of the UI object itself, for example for the pressed look of a button. These listeners run before all
   * others, and `offAll` does not remove them.
   */
  get inner(): EventDispatcher {
    return (this.innerListeners ??= new EventDispatcher());
  }

  override event(type: string, data?: unknown): boolean {
    const isHandledInside = this.innerListeners?.event(type, data) ?? false;
    return super.event(type, data) || isHandledInside;
  }

  override hasListener(type: string): boolean {
    return super.hasListener(type) || (this.innerListeners?.hasListener(type) ?? false);
  }
}
