import type {
  ChildData,
  ComponentData,
  GearData,
  ListChild,
  TextChild,
  TextStyleData,
} from '../../src/engine/ui/PackageFormat';
import { FACES } from './fonts';
import { color } from './palette';
import { SourceError } from '../../server/core/SourceError';
import type { Element } from './xml';
import type { ComponentBuilder } from './component';
import {
  type BuiltComponent,
  DEFINITIONS,
  GROWTH_X,
  GROWTH_Y,
  PICTURE_CORNER,
  type Placed,
  SCREEN_WIDTH,
  SMALLEST_TEXT,
  type ShapeOf,
  type Surroundings,
  flag,
  numbers,
} from './elements';

/** Whether `src` is the path of a picture file, not the name of a package item. */
const isFile = (src: string) => /\.[a-z]+$/.test(src);

const SHARE_BY_ALIGNMENT = { left: 0, center: 0.5, right: 1 };

/**
 * `grow` holds the shares of the parent's growth that are added to a child's x, width, y and height. A text that is as
 * wide as its letters keeps its width. The share of the width moves its x instead, as `align` requires.
 */
function growOfFittedText({ grow, align = 'left' }: TextChild): TextChild['grow'] {
  if (!grow) return undefined;
  const [x, width, y, height] = grow;
  return [x + width * SHARE_BY_ALIGNMENT[align], 0, y, height];
}

const hasFixedWidth = ({ w, grow, left, right }: Record<string, string>) =>
  w !== undefined || grow !== undefined || (left !== undefined && right !== undefined);

/**
 * How a text and its box fit each other: the box keeps its size ("none"), grows downwards ("height") or in both
 * directions ("both"), or the letters shrink until they fit ("shrink").
 */
function sizingOfText(a: Record<string, string>): string {
  if (!flag(a.wrap)) return hasFixedWidth(a) ? 'shrink' : 'both';
  const hasFixedHeight = a.h || (a.top && a.bottom && a.valign === 'middle');
  return hasFixedHeight ? 'none' : 'height';
}

const LIST_LAYOUTS: Record<string, ListChild['layout']> = {
  column: 'column',
  row: 'row',
  flow: 'flowHorizontal',
  down: 'flowVertical',
  pages: 'pages',
};

/**
 * Lists scroll unless `scroll="false"`. Without attributes for details, such as `snap`, the client uses its defaults.
 */
function listScroll(a: Record<string, string>): Record<string, unknown> {
  if (a.scroll === 'false') return {};
  const hasDetails = a.bounce || a.snap || a.step || a.scrollbar;
  if (!hasDetails) return { overflow: 'scroll' };
  // The layout "down" fills one column after the other, so further columns are at the right.
  const isHorizontal = a.layout === 'row' || a.layout === 'down' || a.layout === 'pages';
  return {
    overflow: 'scroll',
    scroll: {
      direction: isHorizontal ? 'horizontal' : 'vertical',
      bounce: a.bounce !== 'false',
      snap: flag(a.snap) || undefined,
      step: a.step ? Number(a.step) : undefined,
      bar: a.scrollbar,
    },
  };
}

/** "0.5" scales both directions, "0.5 1" each by its own factor. */
const scaleOf = (text: string): number[] => {
  const factors = numbers(text);
  return factors.length === 1 ? [Number(text), Number(text)] : factors;
};

/** Splits "title=Shop; icon=ui://Shop/coin" into names and values. */
const readPairs = (text: string): Record<string, string> =>
  Object.fromEntries(
    text.split(';').map((pair) => {
      const at = pair.indexOf('=');
      return [pair.slice(0, at).trim(), pair.slice(at + 1).trim()];
    }),
  );

/** Reads the page of each controller from "c_tab=1; c_open=0". */
const readPages = (text: string): Record<string, number> =>
  Object.fromEntries(Object.entries(readPairs(text)).map(([controller, page]) => [controller, Number(page)]));

/** A gear of a `<look>`. `values` are those of the property by page; null leaves it as it is. */
type LookGear = GearData & { values: unknown[] };

/** Writes the children of one component into its data, in the order of the source. */
export class Emitter {
  private listsWithoutName = 0;

  private readonly data: ComponentData;
  private readonly shape: ShapeOf;

  constructor(
    private readonly builder: ComponentBuilder,
    private readonly surroundings: Surroundings,
    private readonly owner: string,
    { data, shape }: BuiltComponent,
    private readonly places: Map<Element, Placed>,
    private readonly grownPlaces: Map<Element, Placed>,
  ) {
    this.data = data;
    this.shape = shape;
  }

  addChildren(elements: Element[]): void {
    for (const element of elements) this.element(element, [], undefined);
  }

  /**
   * Adds an element of the source, such as `<text show="c_tab:0">`, to the data of its component. Containers do not exist
   * in the data, so the element also gets `outerConditions`, those of the containers around it. `group` is the name of
   * the group to which the element belongs.
   */
  private element(element: Element, outerConditions: string[], group: string | undefined): void {
    const { attrs, tag } = element;
    if (DEFINITIONS.has(tag)) return;
    const conditions = attrs.show ? [...outerConditions, attrs.show] : outerConditions;
    this.needUsableChildren(element);
    const isContainer = tag === 'row' || tag === 'column' || tag === 'box';
    if (isContainer) {
      this.container(element, conditions, group);
      return;
    }
    const child = {
      ...this.commonData(element, conditions, group),
      ...this.dataByTag(element),
    } as unknown as ChildData;
    const isAsWideAsLetters = child.kind === 'text' && child.autoSize === 'both';
    if (isAsWideAsLetters) child.grow = growOfFittedText(child);
    this.add(child, this.typeOf(child));
  }

  /**
   * Refuses children that the element ignores. Without this check they would be missing on the screen, and no message
   * would say so.
   */
  private needUsableChildren({ tag, children }: Element): void {
    const ignored = children.find((child) =>
      tag === 'part'
        ? child.tag !== 'look'
        : ['row', 'column', 'box'].includes(tag) && ['controller', 'transition'].includes(child.tag),
    );
    if (ignored) throw new SourceError(ignored.file, ignored.line, `<${ignored.tag}> has no place in a ${tag}`);
  }

  /**
   * Adds a row, column or box. The component's data has no containers: the elements inside become children of the
   * component itself, and so does a background, which gets the container's name. Without a background, a container with a
   * name becomes a group.
   */
  private container(element: Element, conditions: string[], outerGroup: string | undefined): void {
    const { name, live: closesGaps, skin, tint, fill, fillalpha, corner } = element.attrs;
    if (closesGaps && !name)
      throw new SourceError(element.file, element.line, 'only what has a name closes up when a child is hidden');
    const hasBackground = !!(skin || fill);
    const isGroup = !!name && !hasBackground;
    const common = hasBackground || isGroup ? this.commonData(element, conditions, outerGroup) : {};
    if (skin) {
      const src = this.builder.url(skin, element);
      this.add({ ...common, kind: 'image', src, color: tint ? color(tint) : undefined }, 'UiImage');
    } else if (fill) {
      const rectangle = {
        kind: 'graph',
        shape: 'rect',
        fill: color(fill),
        fillAlpha: fillalpha ? Number(fillalpha) : undefined,
        corner: corner ? Number(corner) : undefined,
      };
      this.add({ ...common, ...rectangle }, 'UiGraph');
    } else if (isGroup) this.add({ ...common, ...groupData(element) }, 'UiGroup');

    const groupOfChildren = isGroup ? name : outerGroup;
    for (const child of element.children) this.element(child, conditions, groupOfChildren);
  }

  /**
   * How a child moves and grows when the component becomes larger: the shares of the component's growth that are added to
   * the child's x, width, y and height. For this, the component was laid out a second time, wider by `GROWTH_X` and higher
   * by `GROWTH_Y`.
   */
  private growthOf(element: Element): number[] | undefined {
    const usual = this.places.get(element)!;
    const grown = this.grownPlaces.get(element)!;
    const shares = [
      toHundredths((grown.x - usual.x) / GROWTH_X),
      toHundredths((grown.width - usual.width) / GROWTH_X),
      toHundredths((grown.y - usual.y) / GROWTH_Y),
      toHundredths((grown.height - usual.height) / GROWTH_Y),
    ];
    return shares.some((share) => share) ? shares : undefined;
  }

  /**
   * The gears of an element. A gear changes one property whenever a controller (state of the component) shows another
   * page. `conditions` say when the element is visible, and the `<look>` elements inside it change other properties.
   */
  private gearsOf(element: Element, conditions: string[]): GearData[] | undefined {
    // `show="c_tab:0 c_open:1"` has two conditions.
    const singleConditions = conditions.flatMap((condition) => condition.trim().split(/\s+/));
    const visibilityGears = singleConditions.map((condition): GearData => {
      // "c_tab:0,2": the element is visible only on the pages 0 and 2 of "c_tab".
      const { controller, pages } = this.pagesIn(condition, element);
      return { controller, property: 'visible', pages };
    });

    const lookGears: LookGear[] = [];
    for (const look of element.children.filter((child) => child.tag === 'look'))
      for (const gear of this.gearsOfLook(look, element)) addLook(lookGears, gear);

    const gears = [...visibilityGears, ...lookGears];
    return gears.length ? gears : undefined;
  }

  /**
   * The data that children of every kind have, such as their place and how they follow the size of the component.
   * `conditions` say when the child is visible.
   */
  private commonData(element: Element, conditions: string[], group: string | undefined): Record<string, unknown> {
    const place = this.places.get(element)!;
    const pivot = pivotOf(element);
    // The position is that of the pivot if there is an anchor, not that of the upper left corner.
    const hasAnchor = pivot && element.attrs.anchor === 'true';
    const [anchorX, anchorY] = hasAnchor ? pivot : [0, 0];
    return {
      name: element.attrs.name,
      x: Math.round(place.x + anchorX * place.width),
      y: Math.round(place.y + anchorY * place.height),
      width: Math.round(place.width),
      height: Math.round(place.height),
      grow: this.growthOf(element),
      gears: this.gearsOf(element, conditions),
      group,
      pivot,
      anchor: hasAnchor || undefined,
      ...appearanceOf(element),
    };
  }

  /** The data that only elements with this tag have. */
  private dataByTag(element: Element): Record<string, unknown> {
    const { attrs: a, tag } = element;
    switch (tag) {
      case 'text':
      case 'rich':
        return { kind: 'text', rich: tag === 'rich' || undefined, ...this.textStyle(element) };
      case 'input':
        return this.inputData(element);
      case 'image':
        return this.imageData(element, this.sourceUrl(a.src, element));
      case 'icon':
        return this.imageData(element, this.emblemPicture(a.icon, Number(a.size ?? a.w ?? 32), element));
      case 'clip':
        return {
          kind: 'clip',
          src: this.sourceUrl(a.src, element),
          playing: a.playing === 'false' ? false : undefined,
          frame: a.frame ? Number(a.frame) : undefined,
        };
      case 'loader':
        return this.loaderData(element);
      case 'graph':
        return this.graphData(element);
      case 'list':
      case 'tree':
        return this.listData(element);
      case 'part':
        return { kind: 'component', src: this.sourceUrl(a.src, element), ...this.instanceData(element) };
      case 'com':
        return { kind: 'component', src: this.buildInner(element), ...this.instanceData(element) };
      default:
        throw new SourceError(element.file, element.line, `there is no element <${tag}>`);
    }
  }

  private sourceUrl(src: string | undefined, element: Element): string | undefined {
    if (!src) return undefined;
    return isFile(src) || src.startsWith('ui://') ? src : this.builder.url(src, element);
  }

  private imageData({ attrs: a }: Element, src: string | undefined): Record<string, unknown> {
    return { kind: 'image', src, color: a.color ? color(a.color) : undefined, flip: a.flip };
  }

  /** A field in which players write. */
  private inputData(element: Element): Record<string, unknown> {
    const { attrs: a } = element;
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
  }

  /** A place for a picture that the game chooses while it runs. `fit` says how the picture fills the place. */
  private loaderData(element: Element): Record<string, unknown> {
    const { attrs: a } = element;
    // Without a radius of its own, a picture has corners like frames, unless it fills the screen.
    const fillsScreen = this.places.get(element)!.width >= SCREEN_WIDTH;
    const usualCorner = fillsScreen ? undefined : PICTURE_CORNER;
    const corner = a.corner ? Number(a.corner) || undefined : usualCorner;
    return {
      kind: 'loader',
      url: this.sourceUrl(a.url, element),
      fill: a.fit ?? 'fit',
      align: a.align ?? 'center',
      valign: a.valign ?? 'middle',
      shrinkOnly: flag(a.shrink) || undefined,
      autoSize: flag(a.auto) || undefined,
      color: a.color ? color(a.color) : undefined,
      corner: a.fit === 'cover' ? corner : undefined,
    };
  }

  /** A simple shape. Without `fill` and `line` it is invisible and only marks a place. */
  private graphData({ attrs: a, file, line }: Element): Record<string, unknown> {
    if (a.line && !Number(a.line)) throw new SourceError(file, line, '"line" is a width; "linecolor" is its colour');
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
  }

  /** Builds a component that is written inside this one. Returns its name. */
  private buildInner(element: Element): string {
    if (!element.attrs.name) throw new SourceError(element.file, element.line, '<com> needs a name');
    const name = `${this.owner}.${element.attrs.name}`;
    const { width, height } = this.places.get(element)!;
    this.builder.buildInner(element, name, Math.round(width), Math.round(height));
    return name;
  }

  /** The text of an element with its font, colours and alignment. "\n" in the source begins a new line. */
  private textStyle(element: Element): TextStyleData {
    const { attrs: a } = element;
    if (Number(a.size) < SMALLEST_TEXT)
      throw new SourceError(element.file, element.line, `texts are at least ${SMALLEST_TEXT} high, not ${a.size}`);
    const { autoSize, singleLine, valign } = fittingOf(element);
    return {
      text: a.text === undefined ? '' : a.text.replaceAll('\\n', '\n'),
      font: FACES[a.font ?? 'text'],
      size: Number(a.size ?? SMALLEST_TEXT),
      color: color(a.color ?? 'text'),
      align: a.align as TextStyleData['align'],
      valign,
      autoSize,
      stroke: a.stroke ? Number(a.stroke) : undefined,
      strokeColor: a.strokecolor ? color(a.strokecolor) : undefined,
      leading: a.leading ? Number(a.leading) : undefined,
      spacing: a.spacing ? Number(a.spacing) : undefined,
      shadow: flag(a.shadow) ? [0, 2, '#000000'] : undefined,
      singleLine,
      struck: flag(a.struck) ? color('red') : undefined,
    };
  }

  /** What one use of a component sets in it: its title, icon and texts, and the pages of its controllers. */
  private instanceData(element: Element): Record<string, unknown> {
    const { attrs } = element;
    const toNumber = (text: string | undefined) => (text ? Number(text) : undefined);
    // A button with `tie="c_tab:1"` sets the controller "c_tab" to page 1 when it is tapped.
    const tie = attrs.tie ? this.pagesIn(attrs.tie, element) : undefined;
    return {
      title: attrs.title,
      icon: attrs.icon && this.iconUrl(attrs.icon, element),
      selected: flag(attrs.selected) || undefined,
      related: tie && { controller: tie.controller, page: tie.pages[0] },
      titleSize: toNumber(attrs.titleSize),
      titleColor: attrs.titlecolor ? color(attrs.titlecolor) : undefined,
      texts: attrs.texts ? readPairs(attrs.texts) : undefined,
      pages: attrs.pages ? readPages(attrs.pages) : undefined,
      value: toNumber(attrs.value),
      max: toNumber(attrs.max),
      min: toNumber(attrs.min),
      items: element.children
        .filter((child) => child.tag === 'li')
        .map((child) => ({ title: child.attrs.title, value: child.attrs.value })),
    };
  }

  /** A list, with its entries (`<li>`) if the screen itself gives them. Most lists get theirs while the game runs. */
  private listData(element: Element): Record<string, unknown> {
    const { attrs: a } = element;
    const item = this.listItem(element);
    const [lineGap = 0, columnGap = lineGap] = a.gap ? numbers(a.gap) : [];
    if (a.controller) this.needController(a.controller, element);
    return {
      kind: 'list',
      layout: LIST_LAYOUTS[a.layout ?? 'column'],
      item,
      lineGap,
      columnGap,
      columnCount: a.columns ? Number(a.columns) : undefined,
      lineCount: a.lines ? Number(a.lines) : undefined,
      align: a.align,
      valign: a.valign,
      selection: a.select ?? 'none',
      controller: a.controller,
      autoResizeItem: flag(a.stretch) || undefined,
      fitsRows: a.fit === 'rows' || undefined,
      ...listScroll(a),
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

  /**
   * The address of the component that a list shows for each entry. The list names it with the attribute `item`, or
   * contains an `<item>` from which it is built. The size of an `<item>` is "width height", where "*" is the size of the
   * list.
   */
  private listItem(list: Element): string | undefined {
    const namedItem = list.attrs.item ? this.builder.url(list.attrs.item, list) : undefined;
    const item = list.children.find((child) => child.tag === 'item');
    if (!item) return namedItem;

    const place = this.places.get(list)!;
    const [w, h] = (item.attrs.size ?? '').trim().split(/[\s,]+/);
    const width = w === '*' ? Math.round(place.width) : Number(w);
    const height = h === '*' ? Math.round(place.height) : Number(h);
    if (!(width > 0 && height > 0))
      throw new SourceError(item.file, item.line, '<item> needs a size="width height" ("*" = as the list)');
    const name = `${this.owner}.${list.attrs.name ?? `list${this.listsWithoutName++}`}_item`;
    this.builder.buildInner(item, name, width, height);
    return `ui://${this.surroundings.pkg}/${name}`;
  }

  /** Adds the picture of an emblem to the package, in the tone of the element that shows it. Returns its name. */
  private emblemPicture(icon: string, size: number, { attrs, file, line }: Element): string {
    const name = this.surroundings.icon(icon, attrs.tone ?? 'gold', size);
    if (!name) throw new SourceError(file, line, `there is no emblem "${icon}"`);
    return name;
  }

  /**
   * The address of an icon. The name of an emblem becomes a picture in the tone and size of the part that shows it. A
   * text with "/" is an address already.
   */
  private iconUrl(icon: string, element: Element): string {
    if (icon.includes('/')) return icon;
    const name = this.emblemPicture(icon, Number(element.attrs.iconsize ?? 48), element);
    return `ui://${this.surroundings.pkg}/${name}`;
  }

  /**
   * `<look on="button:1,2" color="dark" xy="0 4"/>` gives the element around it (`owner`) another colour and position
   * while the controller "button" is on page 1 or 2. The result has a gear for each of these two properties.
   */
  private gearsOfLook(look: Element, owner: Element): LookGear[] {
    const { on, tween, ...changes } = look.attrs;
    const { controller, pages: changedPages } = this.pagesIn(on ?? '', look);
    const pageCount = Math.max(...changedPages) + 1;
    return Object.entries(changes).map(([property, text]) => {
      const value = this.lookValue(property, text, owner);
      return {
        controller,
        property: property as GearData['property'],
        // The index is the page: [null, 4, 4] for the value 4 on the pages 1 and 2.
        values: Array.from({ length: pageCount }, (_, page) => (changedPages.includes(page) ? value : null)),
        tween: tween ? { ms: Number(tween) } : undefined,
      };
    });
  }

  /** The value that a `<look>`, such as `<look on="button:1" xy="0 4"/>`, gives to a property of the element around it. */
  private lookValue(property: string, text: string, owner: Element): unknown {
    const { x, y } = this.places.get(owner)!;
    switch (property) {
      case 'xy':
        // A distance from the place that the layout gives to the element.
        return numbers(text).map((number, i) => number + Math.round(i === 0 ? x : y));
      case 'size':
        return numbers(text);
      case 'scale':
        return scaleOf(text);
      case 'color':
      case 'stroke':
        return color(text);
      case 'grayed':
      case 'touchable':
      case 'playing':
        return flag(text);
      case 'icon':
        return this.iconUrl(text, owner);
      case 'text':
        return text;
      default:
        return Number(text);
    }
  }

  /** Reads "c_tab:0,2" or "c_state:open,done": a controller and the numbers of its pages. A number is never a name. */
  private pagesIn(text: string, element: Element): { controller: string; pages: number[] } {
    const [controller, pages = ''] = text.split(':');
    this.needController(controller, element);
    const names = this.data.controllers!.find(({ name }) => name === controller)!.pages;
    const numberOf = (page: string): number => {
      if (/^\d+$/.test(page)) return Number(page);
      if (!page || !names.includes(page))
        throw new SourceError(element.file, element.line, `"${controller}" has no page "${page}"`);
      return names.indexOf(page);
    };
    return { controller, pages: pages.split(',').map(numberOf) };
  }

  private needController(name: string, element: Element): void {
    if (!this.shape.controllers.includes(name))
      throw new SourceError(element.file, element.line, `"${this.owner}" has no controller "${name}"`);
  }

  /**
   * The type of a child for the generated declarations: a class, or "component:" or "list:" with the component that is
   * shown.
   */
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
        if (child.tree) return 'UiTree';
        return child.item ? `list:${child.item.slice('ui://'.length)}` : 'UiList';
      default: {
        const isAddress = child.src.startsWith('ui://');
        return `component:${isAddress ? child.src.slice('ui://'.length) : `${this.surroundings.pkg}/${child.src}`}`;
      }
    }
  }

  /** Adds a child without its empty properties, which would only make the file larger. */
  private add(data: object, type: string): void {
    const isEmpty = (value: unknown) => value === undefined || (Array.isArray(value) && !value.length);
    const child = Object.fromEntries(
      Object.entries(data).filter(([, value]) => !isEmpty(value)),
    ) as unknown as ChildData;
    this.data.children.push(child);
    if (child.name) this.shape.children[child.name] = type;
  }
}

/** Rounds to two decimals. The result is never -0. */
const toHundredths = (value: number): number => Math.round(value * 100) / 100 || 0;

/** The point around which an element turns and grows, as shares of its size. */
const pivotOf = ({ attrs: { pivot } }: Element): [number, number] | undefined =>
  pivot ? (numbers(pivot) as [number, number]) : undefined;

/** The attributes that say how an element looks, whether it can be tapped, and what the game stores in it. */
function appearanceOf({ attrs: a }: Element): Record<string, unknown> {
  return {
    scale: a.scale ? scaleOf(a.scale) : undefined,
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

/** How a text fits into its place: the place grows, the text shrinks, or its end is cut off ("cut"). */
function fittingOf({ attrs: a }: Element): Pick<TextStyleData, 'autoSize' | 'singleLine' | 'valign'> {
  const sizing = a.auto ?? sizingOfText(a);
  const isCutOff = sizing === 'cut';
  const isOneLine = isCutOff || sizing === 'shrink';
  const usualValign = hasFixedWidth(a) && !flag(a.wrap) ? 'middle' : undefined;
  return {
    autoSize: (isCutOff ? 'none' : sizing) as TextStyleData['autoSize'],
    singleLine: isOneLine || undefined,
    valign: (a.valign as TextStyleData['valign']) ?? usualValign,
  };
}

/**
 * Adds the gear of a `<look>`, which has the values of one property by page. If one look makes an element transparent on
 * page 1, and another look on page 2, both values are merged into one gear.
 */
function addLook(gears: LookGear[], gear: LookGear): void {
  const earlier = gears.find(
    ({ controller, property }) => controller === gear.controller && property === gear.property,
  );
  if (!earlier) {
    gears.push(gear);
    return;
  }
  const length = Math.max(earlier.values.length, gear.values.length);
  // If both looks change the same page, the later one wins.
  earlier.values = Array.from({ length }, (_, page) => gear.values[page] ?? earlier.values[page] ?? null);
}

/** A group: its children are shown and hidden together. With `live`, they also close up when one of them is hidden. */
function groupData({ attrs, tag, children }: Element): Record<string, unknown> {
  const { live, gap, justify } = attrs;
  if (!live) return { kind: 'group' };
  return {
    kind: 'group',
    layout: tag === 'row' ? 'horizontal' : 'vertical',
    gap: gap ? numbers(gap)[0] : undefined,
    centred: justify === 'center' || undefined,
    // The children that take the space which hidden ones leave free.
    fillers: children.flatMap((child) => (child.attrs.grow && child.attrs.name ? [child.attrs.name] : [])),
  };
}
