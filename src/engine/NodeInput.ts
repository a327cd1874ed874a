import type { Container } from 'pixi.js';
import { EventDispatcher } from './EventDispatcher';

interface Area {
  contains(x: number, y: number): boolean;
  /** Whose whole box it is. */
  readonly owner?: { readonly width: number; readonly height: number };
}

declare module 'pixi.js' {
  interface Container {
    /** How this node takes part in pointer events; made on first need. */
    input?: NodeInput;
  }
}

/** The listeners and the hit rules of one node of the display list. */
export class NodeInput extends EventDispatcher {
  /** 'none': neither the node nor what lies in it is hit. 'children': only what lies in it. */
  touch: 'auto' | 'none' | 'children' = 'auto';
  /** The area that takes presses; without one the pictures inside decide, if anybody listens. */
  area: Area | null = null;
  /** Nothing in this node is hit outside of it. */
  clip: Area | null = null;
  /** The list whose row this is. */
  list: Container | null = null;

  #inner: EventDispatcher | null = null;

  static of(node: Container): NodeInput {
    return (node.input ??= new NodeInput());
  }

  /** What the object itself does with an event: runs before the listeners and outlives their removal. */
  get inner(): EventDispatcher {
    return (this.#inner ??= new EventDispatcher());
  }

  override event(type: string, data?: unknown): boolean {
    const own = this.#inner?.event(type, data) ?? false;
    return super.event(type, data) || own;
  }

  override hasListener(type: string): boolean {
    return super.hasListener(type) || (this.#inner?.hasListener(type) ?? false);
  }
}
