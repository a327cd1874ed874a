import Yoga, { type Node as YogaNode } from 'yoga-layout';
import type { ComponentData, ControllerData, TransitionData, TransitionKey } from '../../src/engine/ui/PackageFormat';
import { translate } from '../../server/core/translation';
import { FACES, textWidth } from './fonts';
import { expandKitElement } from './kit';
import { color } from './palette';
import { SourceError } from '../../server/core/SourceError';
import type { Element } from './xml';
import { Emitter } from './emitter';
import {
  DEFINITIONS,
  GROWTH_X,
  GROWTH_Y,
  PICTURE_CORNER,
  type Placed,
  SCREEN_WIDTH,
  SMALLEST_TEXT,
  type Surroundings,
  flag,
  numbers,
  type BuiltComponent,
} from './elements';

const LINE_HEIGHT = 1.2;
/** Wrapped texts need more space than their width in one line, because lines end between words. */
const SPACE_FOR_WRAPPING = 1.08;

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

/** Each element with its layout node, and the layout nodes of the elements around it, from the inside out. */
type Nodes = [Element, YogaNode, YogaNode[]][];

/** Elements that contain other elements. */
const BOXES = new Set(['row', 'column', 'box', 'com', 'component', 'item']);
/** Elements of the kit that are as wide as the column in which they are. */
const AS_WIDE_AS_COLUMN = new Set(['tab', 'bar', 'heading', 'empty']);

/** Height of the title bar by frame, if it is not 60. */
const TITLE_BAR_HEIGHTS: Record<string, number> = { tips: 0, popup: 52 };

/** Properties of transitions that turn or grow a child, always about its pivot. */
const TURNS_OR_GROWS = new Set(['scale', 'rotation', 'skew']);
const MIDDLE: [number, number] = [0.5, 0.5];

const SIDES = [
  ['left', Yoga.EDGE_LEFT],
  ['top', Yoga.EDGE_TOP],
  ['right', Yoga.EDGE_RIGHT],
  ['bottom', Yoga.EDGE_BOTTOM],
] as const;

/** Sets four edges from "top right bottom left". A missing value is that of the opposite side, as in CSS. */
function setEdges(text: string, set: (edge: number, value: number) => void): void {
  const [top, right = top, bottom = top, left = right] = numbers(text);
  set(Yoga.EDGE_TOP, top);
  set(Yoga.EDGE_RIGHT, right);
  set(Yoga.EDGE_BOTTOM, bottom);
  set(Yoga.EDGE_LEFT, left);
}

/** Sets the size that an element's attributes give, in units or as "50%" of its parent. */
function setSize(node: YogaNode, { w, h, minw, minh }: Record<string, string>): void {
  if (w?.endsWith('%')) node.setWidthPercent(parseFloat(w));
  else if (w) node.setWidth(Number(w));
  if (h?.endsWith('%')) node.setHeightPercent(parseFloat(h));
  else if (h) node.setHeight(Number(h));
  if (minw) node.setMinWidth(Number(minw));
  if (minh) node.setMinHeight(Number(minh));
}

/** Lets an element with the attribute `grow` take its share of the space that its siblings leave. */
function setGrowth(node: YogaNode, { grow }: Record<string, string>): void {
  if (!grow) return;
  node.setFlexGrow(Number(grow));
  node.setFlexShrink(1);
  node.setFlexBasis(0);
}

/**
 * Sets the margin of an element, and fixes the element to the edges of its parent for which it gives a distance. Its
 * siblings then ignore it.
 */
function setDistances(node: YogaNode, attrs: Record<string, string>): void {
  if (attrs.margin) setEdges(attrs.margin, (edge, value) => node.setMargin(edge, value));
  for (const [side, edge] of SIDES) {
    if (attrs[side] === undefined) continue;
    node.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    node.setPosition(edge, Number(attrs[side]));
  }
}

/** Takes the distances of a child from the edges of its parent away from the child, and gives them to a box around it. */
function moveDistances(child: Element, node: YogaNode, box: YogaNode): void {
  node.setPositionType(Yoga.POSITION_TYPE_RELATIVE);
  for (const [side, edge] of SIDES) {
    const distance = child.attrs[side];
    if (distance !== undefined) box.setPosition(edge, Number(distance));
    node.setPosition(edge, undefined);
  }
}

/** Sets the size of an inner component. In a direction in which two edges fix the component, they give its size. */
function setSizeOfComponent(node: YogaNode, { size, left, right, top, bottom }: Record<string, string>): void {
  const [width, height] = numbers(size);
  const isFixedAcross = left !== undefined && right !== undefined;
  const isFixedDown = top !== undefined && bottom !== undefined;
  if (!isFixedAcross) node.setWidth(width);
  if (!isFixedDown) node.setHeight(height);
}

/** Gives an element, such as a tab, its own width, but at most that of the column in which it is. */
function limitToColumn(node: YogaNode, ownWidth: number, height: number): void {
  node.setMeasureFunc((columnWidth, mode) => {
    if (mode === Yoga.MEASURE_MODE_EXACTLY) return { width: columnWidth, height };
    const hasLimit = !!columnWidth;
    return { width: hasLimit ? Math.min(ownWidth, columnWidth) : ownWidth, height };
  });
}

function measureIcon({ w, h, size = '32' }: Record<string, string>, node: YogaNode): void {
  if (!w) node.setWidth(Number(size));
  if (!h) node.setHeight(Number(size));
}

/** An input is one line high, unless the distances from the upper and the lower edge give its height. */
function measureInput({ h, top, bottom, size }: Record<string, string>, node: YogaNode): void {
  const isFixedDown = top !== undefined && bottom !== undefined;
  if (!h && !isFixedDown) node.setHeight(Math.round(Number(size ?? SMALLEST_TEXT) * LINE_HEIGHT));
}

function justifyAt(place: string): number {
  if (place.includes('left')) return Yoga.JUSTIFY_FLEX_START;
  return place.includes('right') ? Yoga.JUSTIFY_FLEX_END : Yoga.JUSTIFY_CENTER;
}

function alignAt(place: string): number {
  if (place.includes('top')) return Yoga.ALIGN_FLEX_START;
  return place.includes('bottom') ? Yoga.ALIGN_FLEX_END : Yoga.ALIGN_CENTER;
}

/** Turns the XML elements of a screen into the data of its components. */
export class ComponentBuilder {
  readonly built: BuiltComponent[] = [];

  constructor(private readonly surroundings: Surroundings) {}

  /**
   * Builds the component of a file's root element, and those of the components and list rows that are written inside
   * it.
   */
  build(root: Element, name: string): void {
    const element = this.withFrame(root);
    const [width, height] = numbers(element.attrs.size ?? '');
    if (!(width > 0 && height > 0))
      throw new SourceError(root.file, root.line, `<${root.tag}> needs a size="width height"`);
    this.buildComponent(element, name, width, height);
  }

  /**
   * Adds the frame that the `frame` attribute names, such as a window or dialog, and puts the content below its title
   * bar.
   */
  private withFrame(root: Element): Element {
    const { frame, title, behind } = root.attrs;
    if (!frame) return root;
    const framePart: Element = {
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
    const content: Element = {
      ...root,
      tag: root.attrs.dir === 'row' ? 'row' : 'column',
      attrs: {
        align: 'stretch',
        ...pickAttributes(root.attrs, ['gap', 'align', 'justify']),
        grow: '1',
        pad: root.attrs.pad ?? (frame === 'tips' ? '22' : '20 26 24 26'),
      },
      children: root.children.filter((child) => !DEFINITIONS.has(child.tag) && !child.attrs.unframed),
    };
    // Unframed children are placed over the whole window, also over its title bar.
    const unframed = root.children.filter((child) => child.attrs.unframed);
    // The point beside a dialog's title at which a rise of the player's power is shown.
    if (frame === 'dialog')
      unframed.push({
        ...root,
        tag: 'graph',
        children: [],
        attrs: { name: 'point_power_onlymark', left: '330', top: '32', w: '1', h: '1', touch: 'false' },
      });
    // The attributes listed here belong to the frame and to the content now.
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
    const definitions = root.children.filter((child) => DEFINITIONS.has(child.tag));
    return {
      ...root,
      attrs: { ...attrs, pad: `${TITLE_BAR_HEIGHTS[frame] ?? 60} 0 0 0` },
      children: [framePart, content, ...unframed, ...definitions],
    };
  }

  /**
   * Builds a component of the given size: lays out its children and writes them into its data, together with its
   * controllers (states) and transitions (animations).
   */
  private buildComponent(element: Element, name: string, width: number, height: number): void {
    const children = element.children
      .filter((child) => !DEFINITIONS.has(child.tag))
      .map((child) => expandKitElement(child, (t) => this.text(t, element)));
    const expanded: Element = { ...element, children };
    const places = this.layOut(expanded, width, height);
    // A second layout in a larger size shows how the children move and grow with the component.
    const grownPlaces = this.layOut(expanded, width + GROWTH_X, height + GROWTH_Y);
    const component: BuiltComponent = {
      data: this.componentData(element, name, width, height),
      shape: { children: {}, controllers: [], transitions: [] },
    };
    this.built.push(component);
    // The emitter refuses children that name an unknown controller, so the controllers come first.
    this.addControllers(element, component);
    const emitter = new Emitter(this, this.surroundings, name, component, places, grownPlaces);
    emitter.addChildren(children);
    this.addTransitions(element, component);
  }

  private addControllers({ children }: Element, { data, shape }: BuiltComponent): void {
    const controllers = children.filter(({ tag }) => tag === 'controller').map((child) => this.controller(child));
    if (controllers.length) data.controllers = controllers;
    shape.controllers = controllers.map(({ name }) => name);
  }

  private addTransitions({ children }: Element, { data, shape }: BuiltComponent): void {
    const transitions = children.filter(({ tag }) => tag === 'transition').map((child) => this.transition(child));
    if (transitions.length) data.transitions = transitions;
    for (const { target, property } of transitions.flatMap(({ keys }) => keys)) {
      if (!target || !TURNS_OR_GROWS.has(property)) continue;
      // The child would otherwise grow or turn about its upper left corner.
      for (const child of data.children) if (child.name === target) child.pivot ??= MIDDLE;
    }
    shape.transitions = transitions.map(({ name }) => name);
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
      if (hasRoundPicture(element, width)) data.corner = PICTURE_CORNER;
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

  /** Makes the component a button, bar, slider or the like. */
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

  /** Builds a component that is written inside another one. */
  buildInner(element: Element, name: string, width: number, height: number): void {
    this.buildComponent(element, name, width, height);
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

  /** Position and size of each element when the component has the given size. */
  private layOut(root: Element, width: number, height: number): Map<Element, Placed> {
    const places = new Map<Element, Placed>();
    // Each element with its layout node, and with the nodes of the elements around it.
    const nodes: Nodes = [];
    const rootNode = this.layoutNode(root, nodes, []);
    rootNode.setWidth(width);
    rootNode.setHeight(height);
    rootNode.calculateLayout(width, height, Yoga.DIRECTION_LTR);
    for (const [element, node, parents] of nodes) {
      const box = node.getComputedLayout();
      // Positions count from the parent in the layout, but from the component in its data.
      let x = box.left;
      let y = box.top;
      for (const parent of parents) {
        x += parent.getComputedLeft();
        y += parent.getComputedTop();
      }
      places.set(element, { x, y, width: box.width, height: box.height });
    }
    rootNode.freeRecursive();
    return places;
  }

  /**
   * Creates the layout node of an element and of all elements inside it, and adds them to `nodes`. `parents` has the
   * nodes of the elements around it, from the inside out.
   */
  private layoutNode(element: Element, nodes: Nodes, parents: YogaNode[]): YogaNode {
    const { attrs, tag } = element;
    const node = Yoga.Node.create();
    nodes.push([element, node, parents]);
    setSize(node, attrs);
    setGrowth(node, attrs);
    if (attrs.self) node.setAlignSelf(ALIGN[attrs.self]);
    const isInsideOther = parents.length > 0;
    if (isInsideOther) setDistances(node, attrs);
    if (BOXES.has(tag)) this.arrangeChildren(element, node, nodes, parents);
    else this.measure(element, node);
    return node;
  }

  /** Sets how a container, such as a row, arranges its children, and adds the children. */
  private arrangeChildren(element: Element, node: YogaNode, nodes: Nodes, parents: YogaNode[]): void {
    const { attrs, tag } = element;
    const isRow = tag === 'row' || attrs.dir === 'row';
    node.setFlexDirection(isRow ? Yoga.FLEX_DIRECTION_ROW : Yoga.FLEX_DIRECTION_COLUMN);
    if (attrs.gap) {
      const [betweenChildren, betweenLines = betweenChildren] = numbers(attrs.gap);
      node.setGap(isRow ? Yoga.GUTTER_COLUMN : Yoga.GUTTER_ROW, betweenChildren);
      node.setGap(isRow ? Yoga.GUTTER_ROW : Yoga.GUTTER_COLUMN, betweenLines);
    }
    if (attrs.pad) setEdges(attrs.pad, (edge, value) => node.setPadding(edge, value));
    node.setAlignItems(ALIGN[attrs.align ?? (isRow ? 'center' : 'stretch')]);
    if (attrs.justify) node.setJustifyContent(JUSTIFY[attrs.justify]);
    if (flag(attrs.wrap)) node.setFlexWrap(Yoga.WRAP_WRAP);
    if (tag === 'com' && attrs.size) setSizeOfComponent(node, attrs);
    this.addChildren(element, nodes, [node, ...parents]);
  }

  /** Adds the elements inside a container to its layout. `parents` begins with the node of the container. */
  private addChildren({ children }: Element, nodes: Nodes, parents: YogaNode[]): void {
    for (const [index, source] of children.entries()) {
      if (DEFINITIONS.has(source.tag)) continue;
      const child = expandKitElement(source, (t) => this.text(t, source));
      // The results of the layout are found by element, so the element in the tree must be the one that is laid out.
      children[index] = child;
      this.insert(child, nodes, parents);
    }
  }

  /** Adds a child to the layout of its parent, which is the first of `parents`. */
  private insert(child: Element, nodes: Nodes, parents: YogaNode[]): void {
    const [parent] = parents;
    const node = this.nodeInParent(child, nodes, parents);
    parent.insertChild(node, parent.getChildCount());
  }

  /** The layout node of a child, or a further node around it if the child has a special place in its parent. */
  private nodeInParent(child: Element, nodes: Nodes, parents: YogaNode[]): YogaNode {
    const { place, left, right, w } = child.attrs;
    // In a corner of the parent, such as "bottom right".
    if (place) return this.layerWith(child, place, nodes, parents);
    // Distances from both sides stretch a child, but one with a width of its own is centred between them.
    const hasOwnWidth = w || child.tag === 'icon';
    const isCentred = left !== undefined && right !== undefined && hasOwnWidth;
    return isCentred ? this.centringBoxWith(child, nodes, parents) : this.layoutNode(child, nodes, parents);
  }

  /** A layer over the whole parent with a child in one corner, such as `place="bottom right"`. */
  private layerWith(child: Element, place: string, nodes: Nodes, parents: YogaNode[]): YogaNode {
    const layer = Yoga.Node.create();
    layer.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    for (const [, edge] of SIDES) layer.setPosition(edge, 0);
    layer.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);
    layer.setJustifyContent(justifyAt(place));
    layer.setAlignItems(alignAt(place));
    layer.insertChild(this.layoutNode(child, nodes, [layer, ...parents]), 0);
    return layer;
  }

  /**
   * The layout cannot centre a child between its distances `left` and `right`. A box therefore gets these distances, and
   * the child keeps its own width in the middle of the box.
   */
  private centringBoxWith(child: Element, nodes: Nodes, parents: YogaNode[]): YogaNode {
    const box = Yoga.Node.create();
    box.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    box.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);
    box.setJustifyContent(Yoga.JUSTIFY_CENTER);
    const node = this.layoutNode(child, nodes, [box, ...parents]);
    moveDistances(child, node, box);
    node.setFlexShrink(0);
    box.insertChild(node, 0);
    return box;
  }

  /** Sets the size of an element that has no children, as far as its attributes `w` and `h` leave it open. */
  private measure(element: Element, node: YogaNode): void {
    const { attrs, tag } = element;
    if (tag === 'text' || tag === 'rich') this.measureText(element, node);
    else if (tag === 'image' || tag === 'part' || tag === 'clip') this.measurePart(element, node);
    else if (tag === 'icon') measureIcon(attrs, node);
    else if (tag === 'input') measureInput(attrs, node);
    else if (attrs.size) {
      const [width, height = width] = numbers(attrs.size);
      node.setWidth(width);
      node.setHeight(height);
    }
  }

  /** Lets the layout ask for the size of a text, which depends on the width that is left for it. */
  private measureText(element: Element, node: YogaNode): void {
    const { attrs: a } = element;
    const size = Number(a.size ?? SMALLEST_TEXT);
    const font = FACES[a.font ?? 'text'];
    const text = this.text(a.text ?? '', element);
    const lineHeight = Math.round(size * LINE_HEIGHT);
    node.setMeasureFunc((width, mode) => {
      const widthInOneLine = textWidth(text, size, font);
      const limit = mode === Yoga.MEASURE_MODE_UNDEFINED ? Infinity : width;
      const mustWrap = flag(a.wrap) && widthInOneLine > limit;
      const lines = mustWrap ? Math.ceil((widthInOneLine * SPACE_FOR_WRAPPING) / limit) : text.split('\n').length;
      return {
        width: mode === Yoga.MEASURE_MODE_EXACTLY ? width : Math.min(widthInOneLine, limit),
        height: lines * lineHeight,
      };
    });
  }

  /** Pictures and components keep their own width and height, unless their attributes give them another one. */
  private measurePart(element: Element, node: YogaNode): void {
    const { h, top, bottom, src } = element.attrs;
    const found = this.surroundings.find(src ?? '');
    if (!found) throw new SourceError(element.file, element.line, `there is no "${src}"`);
    setWidthOfPart(element, node, found);
    if (keepsOwnSize(h, top, bottom)) node.setHeight(found.height);
  }

  private controller(element: Element): ControllerData {
    const pages = (element.attrs.pages ?? ',').split(',').map((page) => page.trim());
    const data: ControllerData = { name: element.attrs.name, pages };
    if (element.attrs.start) data.start = Number(element.attrs.start);
    return data;
  }

  /** An animation of a component. Without `ms` it lasts until the end of its last key. */
  private transition(element: Element): TransitionData {
    const transitionKeys = element.children.flatMap((key) => this.keys(key));
    const length = Math.max(0, ...transitionKeys.map((key) => key.time + (key.duration ?? 0)));
    const data: TransitionData = {
      name: element.attrs.name,
      duration: Number(element.attrs.ms ?? length),
      keys: transitionKeys,
    };
    if (element.attrs.auto) data.auto = { times: Number(element.attrs.auto) };
    return data;
  }

  /**
   * Reads `<key of="child" at="0" for="200" alpha="0 > 1" xy="0 40 > 0 0"/>`, which animates several properties of a
   * child. The result has one key for each property.
   */
  private keys(element: Element): TransitionKey[] {
    const { of, at, for: length, ease, label, repeat, yoyo, ...changes } = element.attrs;
    const begin = { time: Number(at ?? 0), target: of || undefined };
    const course = {
      duration: length ? Number(length) : undefined,
      ease,
      repeat: repeat ? Number(repeat) : undefined,
      yoyo: flag(yoyo) || undefined,
    };
    const keys = Object.entries(changes).map(([property, text]): TransitionKey => ({
      ...begin,
      ...course,
      ...readChange(property, text),
    }));
    // A label changes nothing: the game can run code when the animation reaches it.
    if (label) keys.push({ ...begin, property: 'none', label });
    return keys;
  }
}

/** Whether a component shows a picture with round corners, as frames have. Pictures that fill the screen have none. */
function hasRoundPicture({ children }: Element, width: number): boolean {
  const hasPicture = children.some((child) => child.attrs.fit === 'cover');
  return hasPicture && width < SCREEN_WIDTH;
}

/** Sets the width of a picture or component to its `own` width, unless its attributes decide otherwise. */
function setWidthOfPart(element: Element, node: YogaNode, own: { width: number; height: number }): void {
  const { w, h, grow, left, right } = element.attrs;
  if (!keepsOwnSize(w, left, right)) return;
  // A distance from the left edge takes the element out of the row or column of its siblings.
  const isAmongSiblings = left === undefined;
  const takesFreeSpace = isAmongSiblings && grow;
  if (takesFreeSpace) return;
  const canBeNarrower = isAmongSiblings && AS_WIDE_AS_COLUMN.has(element.kit ?? '');
  if (canBeNarrower) limitToColumn(node, own.width, Number(h ?? own.height));
  else node.setWidth(own.width);
}

/** Reads a change of a property: "0 > 1" for a gradual one, "1" for one that happens at once. */
function readChange(property: string, text: string): Pick<TransitionKey, 'property' | 'start' | 'end'> {
  const [start, secondValue] = text.split('>');
  // The only value of a shake is its strength, which stays the same.
  const end = property === 'shake' ? (secondValue ?? start) : secondValue;
  return {
    property: property as TransitionKey['property'],
    start: valueOfKey(property, start),
    end: end === undefined ? undefined : valueOfKey(property, end),
  };
}

/**
 * Whether an element keeps its own width or height. Its attributes are `size` (`w` or `h`) and the distances from the
 * `near` (left or top) and `far` edge. Two distances give a size, but a single one only moves the element.
 */
function keepsOwnSize(size?: string, near?: string, far?: string): boolean {
  if (near === undefined) return !size;
  return size === undefined && far === undefined;
}

/** The value of an animated property. A "-" in a list of numbers leaves this number as it is. */
function valueOfKey(property: string, source: string): unknown {
  const text = source.trim();
  if (property === 'visible') return flag(text);
  if (property === 'color') return color(text);
  if (property === 'text' || property === 'icon') return text;
  if (property === 'transition') return { name: text };
  const list = text.split(/[\s,]+/).map((part) => (part === '-' ? null : Number(part)));
  return list.length === 1 ? list[0] : list;
}

function pickAttributes(attrs: Record<string, string>, names: string[]): Record<string, string> {
  return Object.fromEntries(names.filter((name) => attrs[name] !== undefined).map((name) => [name, attrs[name]]));
}
