import Yoga, { type Node as YogaNode } from 'yoga-layout';
import { SourceError } from '../../server/core/SourceError';
import { DEFINITIONS, flag, numbers, type Placed, SMALLEST_TEXT, type Surroundings } from './elements';
import { FACES, textWidth } from './fonts';
import { expandKitElement } from './kit';
import type { Element } from './xml';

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

const SIDES = [
  ['left', Yoga.EDGE_LEFT],
  ['top', Yoga.EDGE_TOP],
  ['right', Yoga.EDGE_RIGHT],
  ['bottom', Yoga.EDGE_BOTTOM],
] as const;

/** Elements that contain other elements. */
const BOXES = new Set(['row', 'column', 'box', 'com', 'component', 'item']);
/** Elements of the kit that are as wide as the column in which they are. */
const AS_WIDE_AS_COLUMN = new Set(['tab', 'bar', 'heading', 'empty']);

/**
 * Computes once where the elements of a component are. `layoutNode` creates a node of the layout library for an
 * element, and `addChildren` those of the elements inside it. The library then computes all places at once.
 */
export class Layout {
  /** Each element with its node, and the nodes of the elements around it, from the inside out. */
  private readonly nodes: [Element, YogaNode, YogaNode[]][] = [];

  /** `textOf` returns a text as players read it: translated, or the language text of "@id". */
  constructor(
    private readonly surroundings: Surroundings,
    private readonly textOf: (value: string, at: Element) => string,
  ) {}

  /** Position and size of each element when the component of the element `root` has the given size. */
  places(root: Element, width: number, height: number): Map<Element, Placed> {
    const rootNode = this.layoutNode(root, []);
    rootNode.setWidth(width);
    rootNode.setHeight(height);
    rootNode.calculateLayout(width, height, Yoga.DIRECTION_LTR);

    const places = new Map<Element, Placed>();
    for (const [element, node, parents] of this.nodes) {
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
   * Creates the layout node of an element and of all elements inside it. `parents` has the nodes of the elements around
   * it, from the inside out.
   */
  private layoutNode(element: Element, parents: YogaNode[]): YogaNode {
    const { attrs, tag } = element;
    const node = Yoga.Node.create();
    this.nodes.push([element, node, parents]);
    setSize(node, attrs);

    // The element takes its share of the space that its siblings leave.
    if (attrs.grow) {
      node.setFlexGrow(Number(attrs.grow));
      node.setFlexShrink(1);
      node.setFlexBasis(0);
    }
    if (attrs.self) node.setAlignSelf(ALIGN[attrs.self]);

    const isInsideOther = parents.length > 0;
    if (isInsideOther) setDistances(node, attrs);
    if (BOXES.has(tag)) this.arrangeChildren(element, node, parents);
    else this.measure(element, node);
    return node;
  }

  // Elements with children

  /** Sets how a container, such as a row, arranges its children, and adds the children. */
  private arrangeChildren(element: Element, node: YogaNode, parents: YogaNode[]): void {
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

    if (tag === 'com' && attrs.size) {
      // In a direction in which two edges fix an inner component, they give its size.
      const [width, height] = numbers(attrs.size);
      const isFixedAcross = attrs.left !== undefined && attrs.right !== undefined;
      const isFixedDown = attrs.top !== undefined && attrs.bottom !== undefined;
      if (!isFixedAcross) node.setWidth(width);
      if (!isFixedDown) node.setHeight(height);
    }
    this.addChildren(element, [node, ...parents]);
  }

  /** Adds the elements inside a container to its layout. `parents` begins with the node of the container. */
  private addChildren({ children }: Element, parents: YogaNode[]): void {
    const [parent] = parents;
    for (const [index, source] of children.entries()) {
      if (DEFINITIONS.has(source.tag)) continue;
      const child = expandKitElement(source, (text) => this.textOf(text, source));
      // Replaces the element in the tree too: the emitter looks up its place by the element that was laid out.
      children[index] = child;
      parent.insertChild(this.nodeInParent(child, parents), parent.getChildCount());
    }
  }

  /** The layout node of a child, or a further node around it if the child has a special place in its parent. */
  private nodeInParent(child: Element, parents: YogaNode[]): YogaNode {
    const { place, left, right, w } = child.attrs;
    // In a corner of the parent, such as "bottom right".
    if (place) return this.layerWith(child, place, parents);
    // Distances from both sides stretch a child, but one with a width of its own is centred between them.
    const hasOwnWidth = w || child.tag === 'icon';
    const isCentred = left !== undefined && right !== undefined && hasOwnWidth;
    return isCentred ? this.centringBoxWith(child, parents) : this.layoutNode(child, parents);
  }

  /** A layer over the whole parent with a child in one corner, such as `place="bottom right"`. */
  private layerWith(child: Element, place: string, parents: YogaNode[]): YogaNode {
    const layer = Yoga.Node.create();
    layer.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    for (const [, edge] of SIDES) layer.setPosition(edge, 0);
    layer.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);

    if (place.includes('left')) layer.setJustifyContent(Yoga.JUSTIFY_FLEX_START);
    else layer.setJustifyContent(place.includes('right') ? Yoga.JUSTIFY_FLEX_END : Yoga.JUSTIFY_CENTER);
    if (place.includes('top')) layer.setAlignItems(Yoga.ALIGN_FLEX_START);
    else layer.setAlignItems(place.includes('bottom') ? Yoga.ALIGN_FLEX_END : Yoga.ALIGN_CENTER);

    layer.insertChild(this.layoutNode(child, [layer, ...parents]), 0);
    return layer;
  }

  /**
   * The layout cannot centre a child between its distances `left` and `right`. A box therefore gets these distances,
   * and the child keeps its own width in the middle of the box.
   */
  private centringBoxWith(child: Element, parents: YogaNode[]): YogaNode {
    const box = Yoga.Node.create();
    box.setPositionType(Yoga.POSITION_TYPE_ABSOLUTE);
    box.setFlexDirection(Yoga.FLEX_DIRECTION_ROW);
    box.setJustifyContent(Yoga.JUSTIFY_CENTER);

    const node = this.layoutNode(child, [box, ...parents]);
    // `layoutNode` has fixed the child to the edges of its parent. The box takes over these distances.
    node.setPositionType(Yoga.POSITION_TYPE_RELATIVE);
    for (const [side, edge] of SIDES) {
      const distance = child.attrs[side];
      if (distance !== undefined) box.setPosition(edge, Number(distance));
      node.setPosition(edge, undefined);
    }
    node.setFlexShrink(0);
    box.insertChild(node, 0);
    return box;
  }

  // Elements without children

  /**
   * Sets the size of an element that has no children, as far as its attributes `w` and `h` leave it open. The attribute
   * `size` is the letter height of texts and inputs, the side of an icon, and "width height" of all others.
   */
  private measure(element: Element, node: YogaNode): void {
    const { attrs, tag } = element;
    switch (tag) {
      case 'text':
      case 'rich':
        this.measureText(element, node);
        break;
      case 'image':
      case 'part':
      case 'clip':
        this.measurePart(element, node);
        break;
      case 'icon':
        if (!attrs.w) node.setWidth(Number(attrs.size ?? 32));
        if (!attrs.h) node.setHeight(Number(attrs.size ?? 32));
        break;
      case 'input': {
        // One line high, unless the distances from the upper and the lower edge give the height.
        const isFixedDown = attrs.top !== undefined && attrs.bottom !== undefined;
        const lineHeight = Math.round(Number(attrs.size ?? SMALLEST_TEXT) * LINE_HEIGHT);
        if (!attrs.h && !isFixedDown) node.setHeight(lineHeight);
        break;
      }
      default:
        if (attrs.size) {
          const [width, height = width] = numbers(attrs.size);
          node.setWidth(width);
          node.setHeight(height);
        }
    }
  }

  /** Lets the layout ask for the size of a text, which depends on the width that is left for it. */
  private measureText(element: Element, node: YogaNode): void {
    const { attrs: a } = element;
    const size = Number(a.size ?? SMALLEST_TEXT);
    const font = FACES[a.font ?? 'text'];
    const text = this.textOf(a.text ?? '', element);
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

  /**
   * Pictures and components keep their own width and height, unless their attributes give them another one. Instead of
   * its own width, a part can also take the free space beside its siblings (`grow`), or be as narrow as its column.
   */
  private measurePart(element: Element, node: YogaNode): void {
    const { w, h, grow, left, right, top, bottom, src } = element.attrs;
    const original = this.surroundings.find(src ?? '');
    if (!original) throw new SourceError(element.file, element.line, `there is no "${src}"`);
    if (keepsOwnSize(h, top, bottom)) node.setHeight(original.height);
    if (!keepsOwnSize(w, left, right)) return;

    // A distance from the left edge takes the element out of the row or column of its siblings.
    const isAmongSiblings = left === undefined;
    const takesFreeSpace = isAmongSiblings && grow;
    if (takesFreeSpace) return;
    const canBeNarrower = isAmongSiblings && AS_WIDE_AS_COLUMN.has(element.kit ?? '');
    if (canBeNarrower) limitToColumn(node, original.width, Number(h ?? original.height));
    else node.setWidth(original.width);
  }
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

/** Sets four edges from "top right bottom left". A missing value is that of the opposite side, as in CSS. */
function setEdges(text: string, set: (edge: number, value: number) => void): void {
  const [top, right = top, bottom = top, left = right] = numbers(text);
  set(Yoga.EDGE_TOP, top);
  set(Yoga.EDGE_RIGHT, right);
  set(Yoga.EDGE_BOTTOM, bottom);
  set(Yoga.EDGE_LEFT, left);
}

/** Gives an element, such as a tab, its own width, but at most that of the column in which it is. */
function limitToColumn(node: YogaNode, ownWidth: number, height: number): void {
  node.setMeasureFunc((columnWidth, mode) => {
    if (mode === Yoga.MEASURE_MODE_EXACTLY) return { width: columnWidth, height };
    const hasLimit = !!columnWidth;
    return { width: hasLimit ? Math.min(ownWidth, columnWidth) : ownWidth, height };
  });
}

/**
 * Whether an element keeps its own width or height. Its attributes are `size` (`w` or `h`) and the distances from the
 * `near` (left or top) and `far` edge. Two distances give a size, but a single one only moves the element.
 */
function keepsOwnSize(size?: string, near?: string, far?: string): boolean {
  if (near === undefined) return !size;
  return size === undefined && far === undefined;
}
