import type { ComponentData } from '../../src/engine/ui/PackageFormat';
import { SourceError } from '../../server/core/SourceError';
import { translate } from '../../server/core/translation';
import {
  type BuiltComponent,
  DEFINITIONS,
  flag,
  GROWTH_X,
  GROWTH_Y,
  numbers,
  PICTURE_CORNER,
  type Placed,
  SCREEN_WIDTH,
  type Surroundings,
} from './elements';
import { Emitter } from './emitter';
import { withFrame } from './frame';
import { expandKitElement } from './kit';
import { Layout } from './layout';
import { readTransition } from './transitions';
import type { Element } from './xml';

/** Properties of transitions that turn or grow a child, always about its pivot. */
const TURNS_OR_GROWS = new Set(['scale', 'rotation', 'skew']);
const MIDDLE: [number, number] = [0.5, 0.5];

/**
 * Turns the XML elements of a screen into the data of its components. Each component is laid out first (`Layout`). An
 * `Emitter` then writes its children into its data, and calls `buildInner` for components that are written inside of
 * it.
 *
 * `built` collects the components: `data` is what the game loads, and `shape` the names of children, controllers and
 * transitions, from which the types of the screens are generated.
 */
export class ComponentBuilder {
  readonly built: BuiltComponent[] = [];

  constructor(private readonly surroundings: Surroundings) {}

  /**
   * Builds the component of a file's root element, and those of the components and list rows that are written inside
   * it.
   */
  build(root: Element, name: string): void {
    const element = withFrame(root);
    const [width, height] = numbers(element.attrs.size ?? '');
    if (!(width > 0 && height > 0))
      throw new SourceError(root.file, root.line, `<${root.tag}> needs a size="width height"`);
    this.buildInner(element, name, width, height);
  }

  /**
   * Builds a component of the given size: lays out its children and writes them into its data, together with its
   * controllers (states) and transitions (animations).
   */
  buildInner(element: Element, name: string, width: number, height: number): void {
    // Elements of the kit, such as `<button>`, are written as the parts that they are short for. `Layout` does the same
    // for those further inside.
    const children = element.children
      .filter((child) => !DEFINITIONS.has(child.tag))
      .map((child) => expandKitElement(child, (t) => this.text(t, element)));
    const expanded: Element = { ...element, children };
    const places = this.layOut(expanded, width, height);
    // A second layout in a larger size shows how the children move and grow with the component.
    const grownPlaces = this.layOut(expanded, width + GROWTH_X, height + GROWTH_Y);

    const data = this.componentData(element, name, width, height);
    const component: BuiltComponent = { data, shape: { children: {}, controllers: [], transitions: [] } };
    this.built.push(component);

    // The emitter refuses children that name an unknown controller, so the controllers come first.
    const controllers = element.children
      .filter(({ tag }) => tag === 'controller')
      .map(({ attrs }) => ({
        name: attrs.name,
        pages: (attrs.pages ?? ',').split(',').map((page) => page.trim()),
        ...(attrs.start ? { start: Number(attrs.start) } : {}),
      }));
    if (controllers.length) data.controllers = controllers;
    component.shape.controllers = controllers.map((controller) => controller.name);
    new Emitter(this, this.surroundings, name, component, places, grownPlaces).addChildren(children);

    const transitions = element.children.filter(({ tag }) => tag === 'transition').map(readTransition);
    if (transitions.length) data.transitions = transitions;
    component.shape.transitions = transitions.map((transition) => transition.name);
    for (const { target, property } of transitions.flatMap(({ keys }) => keys)) {
      if (!target || !TURNS_OR_GROWS.has(property)) continue;
      // The child would otherwise grow or turn about its upper left corner.
      for (const child of data.children) if (child.name === target) child.pivot ??= MIDDLE;
    }
  }

  private layOut(element: Element, width: number, height: number): Map<Element, Placed> {
    const layout = new Layout(this.surroundings, (text, at) => this.text(text, at));
    return layout.places(element, width, height);
  }

  /** Creates the data of a component from the attributes of its element. */
  private componentData(element: Element, name: string, width: number, height: number): ComponentData {
    const { attrs } = element;
    const data: ComponentData = { kind: 'component', name, width, height, children: [] };
    this.setType(data, element);
    if (attrs.opaque === 'false') data.opaque = false;
    if (attrs.pivot) {
      data.pivot = numbers(attrs.pivot) as [number, number];
      data.anchor = attrs.anchor !== 'false';
    }
    if (attrs.clip === 'hidden') {
      data.overflow = 'hidden';
      // Frames have round corners, and so have the pictures in them. Pictures that fill the screen have none.
      const hasPicture = element.children.some((child) => child.attrs.fit === 'cover');
      if (hasPicture && width < SCREEN_WIDTH) data.corner = PICTURE_CORNER;
    }
    if (attrs.clip === 'scroll') {
      data.overflow = 'scroll';
      data.scroll = {
        direction: (attrs.direction as 'vertical') ?? 'vertical',
        bounce: attrs.bounce !== 'false',
        bar: (attrs.scrollbar as 'auto') ?? 'auto',
      };
    }
    if (attrs.mask) {
      data.mask = attrs.mask;
      data.maskInverted = flag(attrs.inverted) || undefined;
    }
    return data;
  }

  /** Makes the component a button, bar, slider or the like. The casts only satisfy the types: attributes are texts. */
  private setType(data: ComponentData, element: Element): void {
    const { attrs } = element;
    const type = attrs.type as ComponentData['type'];
    if (type) data.type = type;
    if (type === 'button')
      data.button = { mode: (attrs.mode as 'common') ?? 'common', press: (attrs.press as 'scale') ?? 'scale' };
    if (type === 'progress')
      data.progress = { title: (attrs.value as 'none') ?? 'none', reversed: flag(attrs.reversed) || undefined };
    if (type === 'slider') data.slider = { title: (attrs.value as 'none') ?? 'none', whole: attrs.whole !== 'false' };
    if (type === 'combo')
      data.combo = {
        dropdown: this.url(attrs.dropdown ?? 'Common/combo_list', element),
        visible: Number(attrs.entries ?? 8),
      };
  }

  /** The text as players read it, for measuring: translated, or the language text of "@id". */
  text(value: string, at: Element): string {
    if (!value.startsWith('@')) return translate(value).replaceAll('\\n', '\n');
    const text = this.surroundings.language(Number(value.slice(1)));
    if (text === undefined) throw new SourceError(at.file, at.line, `there is no language text ${value.slice(1)}`);
    return text;
  }

  url(src: string, at: Element): string {
    const found = this.surroundings.find(src);
    if (!found) throw new SourceError(at.file, at.line, `there is no "${src}"`);
    return found.url;
  }
}
