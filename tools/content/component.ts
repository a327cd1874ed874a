import Yoga, { type Node as YogaNode } from 'yoga-layout';
import type {
  ChildData,
  ComponentData,
  ControllerData,
  GearData,
  ListChild,
  TextStyleData,
  TransitionData,
  TransitionKey,
} from '../../src/engine/ui/PackageFormat';
import { FACES, textWidth } from './fonts';
import { expand } from './kit';
import { color } from './palette';
import { SourceError } from './sourceError';
import type { Element } from './xml';

/** What the rest of the build knows about the things that a screen names. */
export interface Surroundings {
  pkg: string;
  /** Size and kind of a component or picture, by 'Package/name' or a bare name. */
  find(src: string): { url: string; width: number; height: number; type?: string } | null;
  /** Asks for a picture of an emblem and answers its name. */
  icon(name: string, tone: string, size: number): string | null;
  language(id: number): string | undefined;
}

interface Placed {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What a child is to the program that asks for it. */
export interface ShapeOf {
  children: Record<string, string>;
  controllers: string[];
  transitions: string[];
}

interface BuiltComponent {
  data: ComponentData;
  shape: ShapeOf;
}

const GROWTH_X = 400;
const GROWTH_Y = 200;
const LINE = 1.2;
const SCREEN_WIDTH = 1334;
const PICTURE_CORNER = 8;
/** In units of the design size: on a small phone half as many. */
const SMALLEST_TEXT = 20;
const ALIGN: Record<string, number> = {
  start: Yoga.ALIGN_FLEX_START,
  center: Yoga.ALIGN_CENTER,
  end: Yoga.ALIGN_FLEX_END,
  stretch: Yoga.ALIGN_STRETCH,
};
const JUSTIFY: Record<string, number> = {
  start: Yoga.JUSTIFY_FLEX_START,
  center: Yoga.JUSTIFY_CENTER,
  end: Yoga.JUSTIFY_FLEX_END,
  between: Yoga.JUSTIFY_SPACE_BETWEEN,
  around: Yoga.JUSTIFY_SPACE_AROUND,
};
/** Each element with its place in the layout, and the boxes around it. */
type Nodes = [Element, YogaNode, YogaNode[]][];
const BOXES = new Set(['row', 'column', 'box', 'com', 'component', 'item']);
const FLUID = new Set(['tab', 'bar', 'heading', 'empty']);
const DEFINITIONS = new Set(['controller', 'transition', 'look', 'key', 'li', 'item']);

const numbers = (text: string) =>
  text
    .trim()
    .split(/[\s,]+/)
    .map(Number);
/** A picture of its own, not an item of a package: those may have a dot in their name, too. */
const isFile = (src: string) => /\.[a-z]+$/.test(src);
const flag = (text: string | undefined) => text === 'true' || text === '1';

/** "top right bottom left"; what is left out is as on the side across. */
function setEdges(text: string, set: (edge: number, value: number) => void): void {
  const [top, right = top, bottom = top, left = right] = numbers(text);
  set(Yoga.EDGE_TOP, top);
  set(Yoga.EDGE_RIGHT, right);
  set(Yoga.EDGE_BOTTOM, bottom);
  set(Yoga.EDGE_LEFT, left);
}

export class ComponentBuilder {
  readonly built: BuiltComponent[] = [];

  constructor(private readonly around: Surroundings) {}

  /** A file's root element becomes a component, and so do the components and list rows written inside. */
  build(root: Element, name: string): void {
    const element = this.framed(root);
    const [width, height] = numbers(element.attrs.size ?? '');
    if (!(width > 0 && height > 0))
      throw new SourceError(root.file, root.line, `<${root.tag}> needs a size="width height"`);
    this.component(element, name, width, height);
  }

  /** Windows and dialogs bring their frame along; the content stands below its head. */
  private framed(root: Element): Element {
    const { frame, title, behind } = root.attrs;
    if (!frame) return root;
    const part: Element = {
      ...root,
      tag: 'part',
      children: [],
      attrs: {
        name: frame === 'dialog' ? 'com_dialog' : 'com_window',
        src: `Common/com_${frame}`,
        left: '0',
        top: '0',
        right: '0',
        bottom: '0',
        ...(title ? { texts: `title=${title}` } : {}),
        ...(behind ? { data: behind } : {}),
      },
    };
    const top = frame === 'tips' ? 20 : frame === 'popup' ? 72 : 80;
    const body: Element = {
      ...root,
      tag: root.attrs.dir === 'row' ? 'row' : 'column',
      attrs: {
        align: 'stretch',
        ...pick(root.attrs, ['gap', 'align', 'justify']),
        grow: '1',
        pad: root.attrs.pad ?? (frame === 'tips' ? '22' : '20 26 24 26'),
      },
      children: root.children.filter((child) => !DEFINITIONS.has(child.tag) && !child.attrs.unframed),
    };
    const loose = root.children.filter((child) => child.attrs.unframed);
    // The head has room beside its title for the power that rises.
    if (frame === 'dialog')
      loose.push({
        ...root,
        tag: 'graph',
        children: [],
        attrs: { name: 'point_power_onlymark', left: '330', top: '32', w: '1', h: '1', touch: 'false' },
      });
    const {
      frame: _f,
      title: _t,
      behind: _b,
      pad: _p,
      gap: _g,
      align: _a,
      justify: _j,
      dir: _d,
      ...attrs
    } = root.attrs;
    return {
      ...root,
      attrs: { ...attrs, pad: `${frame === 'tips' ? 0 : top - 20} 0 0 0` },
      children: [part, body, ...loose, ...root.children.filter((child) => DEFINITIONS.has(child.tag))],
    };
  }

  private component(element: Element, name: string, width: number, height: number): void {
    const children = element.children
      .filter((child) => !DEFINITIONS.has(child.tag))
      .map((child) => expand(child, (t) => this.text(t, element)));
    const own: Element = { ...element, children };
    const small = this.place(own, width, height);
    const large = this.place(own, width + GROWTH_X, height + GROWTH_Y);
    const { attrs } = element;
    const shape: ShapeOf = { children: {}, controllers: [], transitions: [] };
    const data: ComponentData = { kind: 'component', name, width, height, children: [] };
    this.built.push({ data, shape });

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
    if (attrs.opaque === 'false') data.opaque = false;
    if (attrs.pivot) [data.pivot, data.anchor] = [numbers(attrs.pivot) as [number, number], attrs.anchor !== 'false'];
    if (attrs.clip === 'hidden') data.overflow = 'hidden';
    if (
      attrs.clip === 'hidden' &&
      width < SCREEN_WIDTH &&
      element.children.some(({ attrs: { fit } }) => fit === 'cover')
    )
      data.corner = PICTURE_CORNER;
    if (attrs.clip === 'scroll') {
      data.overflow = 'scroll';
      data.scroll = {
        direction: (attrs.direction as 'vertical') ?? 'vertical',
        bounce: attrs.bounce !== 'false',
        bar: (attrs.scrollbar as 'auto') ?? 'auto',
      };
    }
    if (attrs.mask) [data.mask, data.maskInverted] = [attrs.mask, flag(attrs.inverted) || undefined];

    const controllers = element.children
      .filter((child) => child.tag === 'controller')
      .map((child) => this.controller(child));
    if (controllers.length) data.controllers = controllers;
    shape.controllers = controllers.map((controller) => controller.name);
    const emit = new Emitter(this, this.around, name, data, shape, small, large);
    for (const child of children) emit.element(child, [], undefined);
    const transitions = element.children
      .filter((child) => child.tag === 'transition')
      .map((child) => this.transition(child));
    if (transitions.length) data.transitions = transitions;
    shape.transitions = transitions.map((transition) => transition.name);
  }

  /** A component written inside another one. */
  inner(element: Element, name: string, width: number, height: number): void {
    this.component(element, name, width, height);
  }

  text(value: string, at: Element): string {
    if (!value.startsWith('@')) return value.replaceAll('\\n', '\n');
    const text = this.around.language(Number(value.slice(1)));
    if (text === undefined) throw new SourceError(at.file, at.line, `there is no language text ${value.slice(1)}`);
    return text;
  }

  url(src: string, at: Element): string {
    const found = this.around.find(src);
    if (!found) throw new SourceError(at.file, at.line, `there is no "${src}"`);
    return found.url;
  }

  /** Where everything stands when the component has that size. */
  private place(root: Element, width: number, height: number): Map<Element, Placed> {
    const places = new Map<Element, Placed>();
    const nodes: Nodes = [];
    const top = this.node(root, nodes, [], true);
    top.setWidth(width);
    top.setHeight(height);
    top.calculateLayout(width, height, Yoga.DIRECTION_LTR);
    for (const [element, node, above] of nodes) {
      const box = node.getComputedLayout();
      let x = box.left;
      let y = box.top;
      for (const parent of above) {
        x += parent.getComputedLeft();
        y += parent.getComputedTop();
      }
      places.set(element, { x, y, width: box.width, height: box.height });
    }
    top.freeRecursive();
    return places;
  }

  private node(element: Element, nodes: Nodes, above: YogaNode[], root = false): YogaNode {
    const { attrs: a, tag } = element;
    const node = Yoga.Node.create();
    nodes.push([element, node, above]);
    if (a.w?.endsWith('%')) node.setWidthPercent(parseFloat(a.w));
    else if (a.w) node.setWidth(Number(a.w));
    if (a.h?.endsWith('%')) node.setHeightPercent(parseFloat(a.h));
    else if (a.h) node.setHeight(Number(a.h));
    if (a.minw) node.setMinWidth(Number(a.minw));
    if (a.minh) node.setMinHeight(Number(a.minh));
    if (a.grow) {
      node.setFlexGrow(Number(a.grow));
      node.setFlexShrink(1);
      node.setFlexBasis(0);
    }
    if (a.margin) setEdges(a.margin, (edge, value) => node.setMargin(edge, value));
    if (a.self) node.setAlignSelf(ALIGN[a.self]);
    if (!root)
      for (const [side, edge] of [
        ['left', Yoga.EDGE_LEFT],
        ['top', Yoga.EDGE_TOP],
        ['right', Yoga.EDGE_RIGHT],
        ['bottom', Yoga.EDGE_BOTTOM],
      ] as const) {
        if (a[side] === undefined) continue;
        node.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
        node.setPosition(edge, Number(a[side]));
      }

    if (BOXES.has(tag)) this.box(element, node, nodes, above);
    else this.measure(element, node);
    return node;
  }

  /** How it arranges what it holds. */
  private box(element: Element, node: YogaNode, nodes: Nodes, above: YogaNode[]): void {
    const { attrs: a, tag } = element;
    const across = tag === 'row' || a.dir === 'row';
    node.setFlexDirection(across ? Yoga.FLEX_DIRECTION_ROW : Yoga.FLEX_DIRECTION_COLUMN);
    if (a.gap) {
      const [main, cross = main] = numbers(a.gap);
      node.setGap(across ? Yoga.GUTTER_COLUMN : Yoga.GUTTER_ROW, main);
      node.setGap(across ? Yoga.GUTTER_ROW : Yoga.GUTTER_COLUMN, cross);
    }
    if (a.pad) setEdges(a.pad, (edge, value) => node.setPadding(edge, value));
    node.setAlignItems(ALIGN[a.align ?? (across ? 'center' : 'stretch')]);
    if (a.justify) node.setJustifyContent(JUSTIFY[a.justify]);
    if (flag(a.wrap)) node.setFlexWrap(Yoga.WRAP_WRAP);
    const size = tag === 'com' && a.size ? numbers(a.size) : null;
    if (size) {
      // Two opposite sides stretch it.
      if (a.left === undefined || a.right === undefined) node.setWidth(size[0]);
      if (a.top === undefined || a.bottom === undefined) node.setHeight(size[1]);
    }
    for (const raw of element.children) {
      if (DEFINITIONS.has(raw.tag)) continue;
      const index = element.children.indexOf(raw);
      const child = expand(raw, (t) => this.text(t, raw));
      element.children[index] = child;
      this.insert(node, child, nodes, [node, ...above]);
    }
  }

  /** `place="bottom right"` stands an element over the others in that corner. */
  private insert(parent: YogaNode, child: Element, nodes: Nodes, above: YogaNode[]): void {
    const { place, left, top, right, bottom, w } = child.attrs;
    if (!place && left !== undefined && right !== undefined && (w || child.tag === 'icon')) {
      this.insertBetween(parent, child, nodes, above, [left, top, right, bottom]);
      return;
    }
    if (!place) {
      parent.insertChild(this.node(child, nodes, above), parent.getChildCount());
      return;
    }
    const cover = Yoga.Node.create();
    cover.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    for (const edge of [Yoga.EDGE_LEFT, Yoga.EDGE_TOP, Yoga.EDGE_RIGHT, Yoga.EDGE_BOTTOM]) cover.setPosition(edge, 0);
    cover.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);
    cover.setJustifyContent(
      place.includes('left')
        ? Yoga.JUSTIFY_FLEX_START
        : place.includes('right')
          ? Yoga.JUSTIFY_FLEX_END
          : Yoga.JUSTIFY_CENTER,
    );
    cover.setAlignItems(
      place.includes('top')
        ? Yoga.ALIGN_FLEX_START
        : place.includes('bottom')
          ? Yoga.ALIGN_FLEX_END
          : Yoga.ALIGN_CENTER,
    );
    cover.insertChild(this.node(child, nodes, [cover, ...above]), 0);
    parent.insertChild(cover, parent.getChildCount());
  }

  /** With a width of its own a child stands in the middle between its left and its right, however wide the parent is. */
  private insertBetween(
    parent: YogaNode,
    child: Element,
    nodes: Nodes,
    above: YogaNode[],
    sides: (string | undefined)[],
  ): void {
    const edges = [Yoga.EDGE_LEFT, Yoga.EDGE_TOP, Yoga.EDGE_RIGHT, Yoga.EDGE_BOTTOM];
    const between = Yoga.Node.create();
    between.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    between.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);
    between.setJustifyContent(Yoga.JUSTIFY_CENTER);
    const node = this.node(child, nodes, [between, ...above]);
    node.setPositionType(Yoga.POSITION_TYPE_RELATIVE);
    edges.forEach((edge, i) => {
      if (sides[i] !== undefined) between.setPosition(edge, Number(sides[i]));
      node.setPosition(edge, undefined);
    });
    node.setFlexShrink(0);
    between.insertChild(node, 0);
    parent.insertChild(between, parent.getChildCount());
  }

  private measure(element: Element, node: YogaNode): void {
    const { attrs: a, tag } = element;
    if (tag === 'text' || tag === 'rich') {
      const size = Number(a.size ?? SMALLEST_TEXT);
      const font = FACES[a.font ?? 'text'];
      const text = this.text(a.text ?? '', element);
      const line = Math.round(size * LINE);
      node.setMeasureFunc((width, mode) => {
        const natural = textWidth(text, size, font);
        const limit = mode === Yoga.MEASURE_MODE_UNDEFINED ? Infinity : width;
        const lines = flag(a.wrap) && natural > limit ? Math.ceil((natural * 1.08) / limit) : text.split('\n').length;
        return { width: mode === Yoga.MEASURE_MODE_EXACTLY ? width : Math.min(natural, limit), height: lines * line };
      });
      return;
    }
    if (tag === 'icon') {
      if (!a.w) node.setWidth(Number(a.size ?? 32));
      if (!a.h) node.setHeight(Number(a.size ?? 32));
      return;
    }
    if (tag === 'image' || tag === 'part' || tag === 'clip') {
      const found = this.around.find(a.src ?? '');
      if (!found) throw new SourceError(element.file, element.line, `there is no "${a.src}"`);
      if (!a.w && !a.grow && a.left === undefined) {
        // These are as wide as the column that they stand in.
        if (FLUID.has(element.kit ?? ''))
          node.setMeasureFunc((width, mode) => ({
            width: mode === Yoga.MEASURE_MODE_EXACTLY ? width : Math.min(found.width, width || found.width),
            height: Number(a.h ?? found.height),
          }));
        else node.setWidth(found.width);
      }
      if (!a.h && a.top === undefined) node.setHeight(found.height);
      if (a.w === undefined && a.left !== undefined && a.right === undefined) node.setWidth(found.width);
      if (a.h === undefined && a.top !== undefined && a.bottom === undefined) node.setHeight(found.height);
      return;
    }
    if (a.size && tag !== 'input') {
      const [w, h = w] = numbers(a.size);
      node.setWidth(w);
      node.setHeight(h);
    }
    if (tag === 'input' && !a.h && (a.top === undefined || a.bottom === undefined))
      node.setHeight(Math.round(Number(a.size ?? SMALLEST_TEXT) * LINE));
  }

  private controller(element: Element): ControllerData {
    const pages = (element.attrs.pages ?? ',').split(',').map((page) => page.trim());
    const data: ControllerData = { name: element.attrs.name, pages };
    if (element.attrs.start) data.start = Number(element.attrs.start);
    return data;
  }

  private transition(element: Element): TransitionData {
    const keys = element.children.flatMap((key) => this.keys(key));
    const length = Math.max(0, ...keys.map((key) => key.time + (key.duration ?? 0)));
    const data: TransitionData = { name: element.attrs.name, duration: Number(element.attrs.ms ?? length), keys };
    if (element.attrs.auto) data.auto = { times: Number(element.attrs.auto) };
    return data;
  }

  /** `<key of="child" at="0" for="200" alpha="0 > 1" xy="0 40 > 0 0"/>` moves several properties at once. */
  private keys(element: Element): TransitionKey[] {
    const { of, at, for: length, ease, label, repeat, yoyo, ...changes } = element.attrs;
    const base = { time: Number(at ?? 0), target: of || undefined };
    const more = {
      duration: length ? Number(length) : undefined,
      ease,
      repeat: repeat ? Number(repeat) : undefined,
      yoyo: flag(yoyo) || undefined,
    };
    const value = (property: string, text: string): unknown => {
      if (property === 'visible') return flag(text.trim());
      if (property === 'text' || property === 'icon' || property === 'color')
        return property === 'color' ? color(text.trim()) : text.trim();
      if (property === 'transition') return { name: text.trim() };
      const list = text
        .trim()
        .split(/[\s,]+/)
        .map((part) => (part === '-' ? null : Number(part)));
      return list.length === 1 ? list[0] : list;
    };
    const keys = Object.entries(changes).map(([property, text]): TransitionKey => {
      const [start, end] = text.split('>');
      return {
        ...base,
        ...more,
        property: property as TransitionKey['property'],
        start: value(property, start),
        end: end === undefined ? (property === 'shake' ? value(property, start) : undefined) : value(property, end),
      };
    });
    if (label) keys.push({ ...base, property: 'none', label });
    return keys;
  }
}

function growingNames({ children }: Element): string[] | undefined {
  const names = children.flatMap(({ attrs }) => (attrs.grow && attrs.name ? [attrs.name] : []));
  return names.length ? names : undefined;
}

function pick(attrs: Record<string, string>, names: string[]): Record<string, string> {
  return Object.fromEntries(names.filter((name) => attrs[name] !== undefined).map((name) => [name, attrs[name]]));
}

/** Writes the children of one component in the order of its source. */
class Emitter {
  private rows = 0;

  constructor(
    private readonly builder: ComponentBuilder,
    private readonly around: Surroundings,
    private readonly owner: string,
    private readonly data: ComponentData,
    private readonly shape: ShapeOf,
    private readonly small: Map<Element, Placed>,
    private readonly large: Map<Element, Placed>,
  ) {}

  element(element: Element, shows: string[], group: string | undefined): void {
    const { attrs: a, tag } = element;
    if (DEFINITIONS.has(tag)) return;
    const all = a.show ? [...shows, a.show] : shows;
    if (tag === 'row' || tag === 'column' || tag === 'box') {
      this.container(element, all, group);
      return;
    }
    const child = { ...this.common(element, all, group), ...this.special(element) } as unknown as ChildData;
    this.add(child, this.typeOf(child));
  }

  private container(element: Element, shows: string[], group: string | undefined): void {
    const { attrs: a } = element;
    if (a.live && !a.name)
      throw new SourceError(element.file, element.line, 'only what has a name closes up when a child is hidden');
    let inside = group;
    if (a.skin || a.fill) {
      const base = this.common(element, shows, group);
      if (a.skin)
        this.add(
          {
            ...base,
            kind: 'image',
            src: this.builder.url(a.skin, element),
            color: a.tint ? color(a.tint) : undefined,
          } as ChildData,
          'UiImage',
        );
      else
        this.add(
          {
            ...base,
            kind: 'graph',
            shape: 'rect',
            fill: color(a.fill),
            fillAlpha: a.fillalpha ? Number(a.fillalpha) : undefined,
            corner: a.corner ? Number(a.corner) : undefined,
          } as ChildData,
          'UiGraph',
        );
    } else if (a.name) {
      const base = this.common(element, shows, group);
      this.add(
        {
          ...base,
          kind: 'group',
          layout: a.live ? (element.tag === 'row' ? 'horizontal' : 'vertical') : undefined,
          gap: a.live && a.gap ? numbers(a.gap)[0] : undefined,
          centred: (a.live && a.justify === 'center') || undefined,
          fillers: a.live ? growingNames(element) : undefined,
        } as ChildData,
        'UiGroup',
      );
      inside = a.name;
    }
    for (const child of element.children) this.element(child, shows, inside);
  }

  private common(element: Element, shows: string[], group: string | undefined): Record<string, unknown> {
    const { attrs: a } = element;
    const at = this.small.get(element)!;
    const grown = this.large.get(element)!;
    const share = (big: number, little: number, by: number) => Math.round(((big - little) / by) * 100) / 100 || 0;
    const grow = [
      share(grown.x, at.x, GROWTH_X),
      share(grown.width, at.width, GROWTH_X),
      share(grown.y, at.y, GROWTH_Y),
      share(grown.height, at.height, GROWTH_Y),
    ];
    const gears: GearData[] = [];
    for (const show of shows) {
      for (const rule of show.trim().split(/\s+/)) {
        const [controller, pages] = rule.split(':');
        this.needController(controller, element);
        gears.push({ controller, property: 'visible', pages: pages.split(',').map(Number) });
      }
    }
    for (const look of element.children.filter((child) => child.tag === 'look'))
      for (const gear of this.look(look, at, element)) addPages(gears, gear);
    const pivot = a.pivot ? (numbers(a.pivot) as [number, number]) : undefined;
    const anchor = pivot && a.anchor === 'true';
    return {
      name: a.name,
      x: Math.round(at.x + (anchor ? pivot[0] * at.width : 0)),
      y: Math.round(at.y + (anchor ? pivot[1] * at.height : 0)),
      width: Math.round(at.width),
      height: Math.round(at.height),
      grow: grow.some((value) => value) ? grow : undefined,
      gears: gears.length ? gears : undefined,
      group,
      pivot,
      anchor: anchor || undefined,
      scale: a.scale
        ? numbers(a.scale).length === 1
          ? [Number(a.scale), Number(a.scale)]
          : numbers(a.scale)
        : undefined,
      rotation: a.rotation ? Number(a.rotation) : undefined,
      alpha: a.alpha ? Number(a.alpha) : undefined,
      visible: a.visible === 'false' ? false : undefined,
      touchable: a.touch === 'false' ? false : undefined,
      grayed: flag(a.gray) || undefined,
      blend: a.blend,
      data: a.data,
      sorting: a.sort ? Number(a.sort) : undefined,
    };
  }

  /** Pictures are as round as the frames around them, unless they fill the screen. */
  private pictureCorner(element: Element): number | undefined {
    const { corner } = element.attrs;
    if (corner) return Number(corner) || undefined;
    return this.small.get(element)!.width < SCREEN_WIDTH ? PICTURE_CORNER : undefined;
  }

  private special(element: Element): Record<string, unknown> {
    const { attrs: a, tag } = element;
    const url = (src: string | undefined) =>
      src ? (isFile(src) || src.startsWith('ui://') ? src : this.builder.url(src, element)) : undefined;
    switch (tag) {
      case 'text':
      case 'rich':
        return { kind: 'text', rich: tag === 'rich' || undefined, ...this.textStyle(element) };
      case 'input':
        return {
          kind: 'input',
          ...this.textStyle(element),
          autoSize: 'none',
          prompt: a.prompt,
          maxLength: a.max ? Number(a.max) : undefined,
          restrict: a.restrict,
          password: flag(a.password) || undefined,
          keyboard: a.keyboard,
          singleLine: !flag(a.wrap),
        };
      case 'image':
        return { kind: 'image', src: url(a.src), color: a.color ? color(a.color) : undefined, flip: a.flip };
      case 'clip':
        return {
          kind: 'clip',
          src: url(a.src),
          playing: a.playing === 'false' ? false : undefined,
          frame: a.frame ? Number(a.frame) : undefined,
        };
      case 'icon': {
        const name = this.around.icon(a.icon, a.tone ?? 'gold', Number(a.size ?? a.w ?? 32));
        if (!name) throw new SourceError(element.file, element.line, `there is no emblem "${a.icon}"`);
        return { kind: 'image', src: name, color: a.color ? color(a.color) : undefined, flip: a.flip };
      }
      case 'loader':
        return {
          kind: 'loader',
          url: url(a.url),
          fill: a.fit ?? 'fit',
          align: a.align ?? 'center',
          valign: a.valign ?? 'middle',
          shrinkOnly: flag(a.shrink) || undefined,
          autoSize: flag(a.auto) || undefined,
          color: a.color ? color(a.color) : undefined,
          corner: a.fit === 'cover' ? this.pictureCorner(element) : undefined,
        };
      case 'graph':
        if (a.line && !Number(a.line))
          throw new SourceError(element.file, element.line, '"line" is a width; "linecolor" is its colour');
        return {
          kind: 'graph',
          shape: a.fill || a.line ? (a.shape ?? 'rect') : undefined,
          fill: a.fill ? color(a.fill) : undefined,
          fillAlpha: a.fillalpha ? Number(a.fillalpha) : undefined,
          corner: a.corner ? Number(a.corner) : undefined,
          line: a.line ? Number(a.line) : undefined,
          lineColor: a.linecolor ? color(a.linecolor) : undefined,
          points: a.points ? numbers(a.points) : undefined,
        };
      case 'list':
      case 'tree':
        return this.list(element);
      case 'part':
        return { kind: 'component', src: url(a.src), ...this.instance(element) };
      case 'com': {
        if (!a.name) throw new SourceError(element.file, element.line, '<com> needs a name');
        const name = `${this.owner}.${a.name}`;
        const at = this.small.get(element)!;
        this.builder.inner(element, name, Math.round(at.width), Math.round(at.height));
        return { kind: 'component', src: name, ...this.instance(element) };
      }
      default:
        throw new SourceError(element.file, element.line, `nobody knows <${tag}>`);
    }
  }

  private textStyle(element: Element): TextStyleData {
    const { attrs: a } = element;
    if (Number(a.size) < SMALLEST_TEXT)
      throw new SourceError(element.file, element.line, `texts are at least ${SMALLEST_TEXT} high, not ${a.size}`);
    const fixed = a.w !== undefined || a.grow !== undefined || (a.left !== undefined && a.right !== undefined);
    const inBox = a.h || (a.top && a.bottom && a.valign === 'middle');
    const auto = a.auto ?? (flag(a.wrap) ? (inBox ? 'none' : 'height') : fixed ? 'shrink' : 'both');
    return {
      text: a.text === undefined ? '' : a.text.replaceAll('\\n', '\n'),
      font: FACES[a.font ?? 'text'],
      size: Number(a.size ?? SMALLEST_TEXT),
      color: color(a.color ?? 'text'),
      align: a.align as 'left',
      valign: (a.valign as 'top') ?? (fixed && !flag(a.wrap) ? 'middle' : undefined),
      autoSize: auto as 'both',
      stroke: a.stroke ? Number(a.stroke) : undefined,
      strokeColor: a.strokecolor ? color(a.strokecolor) : undefined,
      leading: a.leading ? Number(a.leading) : undefined,
      spacing: a.spacing ? Number(a.spacing) : undefined,
      shadow: flag(a.shadow) ? [0, 2, '#000000'] : undefined,
      singleLine: auto === 'shrink' || undefined,
    };
  }

  private instance(element: Element): Record<string, unknown> {
    const { attrs: a } = element;
    const pairs = (text: string) =>
      Object.fromEntries(
        text.split(';').map((pair) => {
          const at = pair.indexOf('=');
          return [pair.slice(0, at).trim(), pair.slice(at + 1).trim()];
        }),
      );
    let related: unknown;
    if (a.tie) {
      const [controller, page] = a.tie.split(':');
      this.needController(controller, element);
      related = { controller, page: Number(page) };
    }
    return {
      title: a.title,
      icon: a.icon && this.iconUrl(a.icon, element),
      selected: flag(a.selected) || undefined,
      related,
      titleSize: a.titleSize ? Number(a.titleSize) : undefined,
      titleColor: a.titlecolor ? color(a.titlecolor) : undefined,
      texts: a.texts ? pairs(a.texts) : undefined,
      pages: a.pages
        ? Object.fromEntries(Object.entries(pairs(a.pages)).map(([name, page]) => [name, Number(page)]))
        : undefined,
      value: a.value ? Number(a.value) : undefined,
      max: a.max ? Number(a.max) : undefined,
      min: a.min ? Number(a.min) : undefined,
      items: element.children
        .filter((child) => child.tag === 'li')
        .map((child) => ({ title: child.attrs.title, value: child.attrs.value })),
    };
  }

  private list(element: Element): Record<string, unknown> {
    const { attrs: a } = element;
    const layouts: Record<string, ListChild['layout']> = {
      column: 'column',
      row: 'row',
      flow: 'flowHorizontal',
      down: 'flowVertical',
      pages: 'pages',
    };
    const at = this.small.get(element)!;
    let item = a.item ? this.builder.url(a.item, element) : undefined;
    const definition = element.children.find((child) => child.tag === 'item');
    if (definition) {
      const [w, h] = (definition.attrs.size ?? '').trim().split(/[\s,]+/);
      const width = w === '*' ? Math.round(at.width) : Number(w);
      const height = h === '*' ? Math.round(at.height) : Number(h);
      if (!(width > 0 && height > 0))
        throw new SourceError(
          definition.file,
          definition.line,
          '<item> needs a size="width height" ("*" = as the list)',
        );
      const name = `${this.owner}.${a.name ?? `list${this.rows++}`}_item`;
      this.builder.inner(definition, name, width, height);
      item = `ui://${this.around.pkg}/${name}`;
    }
    const [line = 0, column = line] = a.gap ? numbers(a.gap) : [];
    const scroll = a.scroll !== 'false';
    if (a.controller) this.needController(a.controller, element);
    return {
      kind: 'list',
      layout: layouts[a.layout ?? 'column'],
      item,
      lineGap: line,
      columnGap: column,
      columnCount: a.columns ? Number(a.columns) : undefined,
      lineCount: a.lines ? Number(a.lines) : undefined,
      align: a.align,
      valign: a.valign,
      selection: a.select ?? 'none',
      controller: a.controller,
      autoResizeItem: flag(a.stretch) || undefined,
      fitsRows: a.fit === 'rows' || undefined,
      overflow: scroll ? 'scroll' : undefined,
      scroll:
        scroll && (a.bounce || a.snap || a.step || a.scrollbar)
          ? {
              direction: a.layout === 'row' || a.layout === 'down' || a.layout === 'pages' ? 'horizontal' : 'vertical',
              bounce: a.bounce !== 'false',
              snap: flag(a.snap) || undefined,
              step: a.step ? Number(a.step) : undefined,
              bar: a.scrollbar,
            }
          : undefined,
      items: element.children
        .filter((child) => child.tag === 'li')
        .map((child) => ({
          title: child.attrs.title,
          icon: child.attrs.icon,
          name: child.attrs.name,
          selected: flag(child.attrs.selected) || undefined,
        })),
      tree: element.tag === 'tree' ? { indent: Number(a.indent ?? 20) } : undefined,
    };
  }

  /** An emblem is named, in the tone and size of the part that shows it; everything else has an address. */
  private iconUrl(icon: string, { attrs, file, line }: Element): string {
    if (icon.includes('/')) return icon;
    const name = this.around.icon(icon, attrs.tone ?? 'gold', Number(attrs.iconsize ?? 48));
    if (!name) throw new SourceError(file, line, `there is no emblem "${icon}"`);
    return `ui://${this.around.pkg}/${name}`;
  }

  /** `<look on="button:1" color="dark" xy="0 4"/>`: other values on that page; places count from the laid-out one. */
  private look(element: Element, at: Placed, owner: Element): GearData[] {
    const { on, tween, ...changes } = element.attrs;
    const [controller, page] = (on ?? '').split(':');
    this.needController(controller, element);
    return Object.entries(changes).map(([property, text]) => {
      let value: unknown = text;
      if (property === 'xy') value = numbers(text).map((number, i) => number + Math.round(i ? at.y : at.x));
      else if (property === 'size') value = numbers(text);
      else if (property === 'scale') value = numbers(text).length === 1 ? [Number(text), Number(text)] : numbers(text);
      else if (property === 'color' || property === 'stroke') value = color(text);
      else if (property === 'grayed' || property === 'touchable' || property === 'playing') value = flag(text);
      else if (property === 'icon') value = this.iconUrl(text, owner);
      else if (property !== 'text') value = Number(text);
      const values: unknown[] = [];
      for (const index of page.split(',').map(Number)) {
        while (values.length < index) values.push(null);
        values[index] = value;
      }
      return {
        controller,
        property: property as GearData['property'],
        values,
        tween: tween ? { ms: Number(tween) } : undefined,
      };
    });
  }

  private needController(name: string, element: Element): void {
    if (!this.shape.controllers.includes(name))
      throw new SourceError(element.file, element.line, `"${this.owner}" has no controller "${name}"`);
  }

  private typeOf(child: ChildData): string {
    switch (child.kind) {
      case 'text':
        return child.rich ? 'UiRichText' : 'UiText';
      case 'input':
        return 'UiInput';
      case 'image':
        return 'UiImage';
      case 'clip':
        return 'UiMovieClip';
      case 'loader':
        return 'UiLoader';
      case 'graph':
        return 'UiGraph';
      case 'group':
        return 'UiGroup';
      case 'list':
        return child.tree ? 'UiTree' : child.item ? `list:${child.item.slice(5)}` : 'UiList';
      default:
        return `component:${child.src.startsWith('ui://') ? child.src.slice(5) : `${this.around.pkg}/${child.src}`}`;
    }
  }

  private add(child: ChildData, type: string): void {
    const clean = Object.fromEntries(
      Object.entries(child).filter(([, value]) => value !== undefined && !(Array.isArray(value) && !value.length)),
    ) as unknown as ChildData;
    this.data.children.push(clean);
    if (child.name) this.shape.children[child.name] = type;
  }
}

/** Several looks may change the same property, each on pages of its own. */
function addPages(gears: GearData[], gear: GearData): void {
  const same = gears.find(
    (other) => other.controller === gear.controller && other.property === gear.property && other.values,
  );
  if (!same) {
    gears.push(gear);
    return;
  }
  const length = Math.max(same.values!.length, gear.values!.length);
  same.values = Array.from({ length }, (_, page) => gear.values![page] ?? same.values![page] ?? null);
}
