/**
 * The file `<Package>.fui`: JSON text in UTF-8, written by the content build and read by `UiPackage`.
 * Lengths are in stage units, and `scale` pixels of an atlas make one unit. Colours are '#rrggbb'.
 * Optional fields with their default value are left out, so that files stay small.
 */
export interface PackageFile {
  format: 1;
  name: string;
  /** Eight characters that replace the UI package name in URLs of the form 'ui://<package id><item id>'. */
  id?: string;
  /** Number of pictures `<Package>_atlas<N>.webp`. */
  atlases: number;
  scale: number;
  items: ItemData[];
}

export type ItemData = ImageData | MovieClipData | ComponentData;

interface ItemBase {
  name: string;
  id?: string;
  width: number;
  height: number;
}

/**
 * A rectangle in one of the UI package's pictures, in pixels. `page`: number of the picture. `ox` and `oy`: pixels that
 * were cut off at the left and at the top.
 */
export interface SpriteData {
  page: number;
  x: number;
  y: number;
  w: number;
  h: number;
  ox?: number;
  oy?: number;
}

export interface ImageData extends ItemBase {
  kind: 'image';
  sprite: SpriteData;
  /** Borders that keep their size when the picture is stretched: left, top, right, bottom. */
  grid?: [number, number, number, number];
  tile?: boolean;
}

export interface MovieClipData extends ItemBase {
  kind: 'clip';
  /** Milliseconds per frame. */
  interval: number;
  repeatDelay?: number;
  frames: { sprite: SpriteData; delay?: number }[];
}

export interface ComponentData extends ItemBase {
  kind: 'component';
  /** Kind of the component; a plain one if absent. */
  type?: 'label' | 'button' | 'progress' | 'slider' | 'combo' | 'scrollbar';
  pivot?: [number, number];
  anchor?: boolean;
  /** Whether the component takes presses on its whole rectangle, also between its children (default true). */
  opaque?: boolean;
  overflow?: 'hidden' | 'scroll';
  /** Radius of the corners of a clipped component. */
  corner?: number;
  scroll?: ScrollData;
  /** The other children are visible only inside the shape of the child with this name. */
  mask?: string;
  maskInverted?: boolean;
  button?: ButtonData;
  progress?: ProgressData;
  slider?: SliderData;
  combo?: ComboData;
  controllers?: ControllerData[];
  transitions?: TransitionData[];
  children: ChildData[];
  /** Free text that the game's code can read. */
  data?: string;
}

export interface ControllerData {
  name: string;
  /** Names of the controller's pages; '' for a page that has only a number. */
  pages: string[];
  start?: number;
}

interface ButtonData {
  mode?: 'common' | 'check' | 'radio';
  /** How the button looks while it is pressed, in addition to the pages of its controller "button". */
  press?: 'scale' | 'dark' | 'none';
}

export interface ProgressData {
  title?: 'none' | 'value' | 'percent' | 'valueAndMax' | 'max';
  reversed?: boolean;
}

interface SliderData extends ProgressData {
  whole?: boolean;
  clickTrack?: boolean;
}

export interface ComboData {
  /** URL of the drop-down component; its child "list" shows the entries. */
  dropdown: string;
  visible?: number;
  direction?: 'auto' | 'up' | 'down';
}

export interface ScrollData {
  direction: 'vertical' | 'horizontal' | 'both';
  bar?: 'hidden' | 'auto' | 'always';
  bounce?: boolean;
  inertia?: boolean;
  touch?: boolean;
  snap?: boolean;
  pageMode?: boolean;
  step?: number;
  clip?: boolean;
}

/**
 * Keeps sides of this object at their distance from sides of `target`: 'left-left', 'right-right', 'width-width' and so
 * on.
 */
interface RelationData {
  /** Name of a sibling; the parent if absent. */
  target?: string;
  sides: string[];
  percent?: boolean;
}

/**
 * Values that a child's property has on the pages of a controller. `values[page]` is null if the page uses the value in
 * the layout.
 */
export interface GearData {
  controller: string;
  property:
    | 'visible'
    | 'xy'
    | 'size'
    | 'scale'
    | 'alpha'
    | 'rotation'
    | 'grayed'
    | 'touchable'
    | 'color'
    | 'stroke'
    | 'text'
    | 'icon'
    | 'fontSize'
    | 'frame'
    | 'playing';
  /** For the property 'visible': the pages of `controller` on which the child is shown. */
  pages?: number[];
  values?: (unknown | null)[];
  tween?: { ms: number; delay?: number; ease?: string };
}

interface ChildBase {
  name?: string;
  x: number;
  y: number;
  width: number;
  height: number;
  scale?: [number, number];
  rotation?: number;
  skew?: [number, number];
  pivot?: [number, number];
  anchor?: boolean;
  alpha?: number;
  visible?: boolean;
  touchable?: boolean;
  grayed?: boolean;
  blend?: 'add';
  /** Name of the child's group. */
  group?: string;
  sorting?: number;
  data?: string;
  /**
   * When the parent is larger than in its layout, these shares (0 to 1) of the difference are added to x, width, y and
   * height.
   */
  grow?: [number, number, number, number];
  relations?: RelationData[];
  gears?: GearData[];
}

export type ChildData =
  | ImageChild
  | ClipChild
  | LoaderChild
  | TextChild
  | InputChild
  | GraphChild
  | GroupChild
  | ComponentChild
  | ListChild;

export interface ImageChild extends ChildBase {
  kind: 'image';
  /** 'ui://Package/name', or only the name for a picture of the same UI package. */
  src: string;
  color?: string;
  flip?: 'x' | 'y' | 'both';
}

export interface ClipChild extends ChildBase {
  kind: 'clip';
  src: string;
  color?: string;
  frame?: number;
  playing?: boolean;
}

export interface LoaderChild extends ChildBase {
  kind: 'loader';
  url?: string;
  fill?: 'none' | 'fit' | 'stretch' | 'width' | 'height' | 'cover';
  align?: 'left' | 'center' | 'right';
  valign?: 'top' | 'middle' | 'bottom';
  shrinkOnly?: boolean;
  autoSize?: boolean;
  color?: string;
  /** Radius of the corners, for a picture with `fill` 'cover'. */
  corner?: number;
}

export interface TextStyleData {
  text?: string;
  font?: string;
  size?: number;
  color?: string;
  align?: 'left' | 'center' | 'right';
  valign?: 'top' | 'middle' | 'bottom';
  leading?: number;
  spacing?: number;
  bold?: boolean;
  italic?: boolean;
  stroke?: number;
  strokeColor?: string;
  shadow?: [number, number, string];
  /**
   * Which sides of the field are fitted to the text; 'both' if absent. With 'shrink', the text is fitted to the field.
   */
  autoSize?: 'none' | 'both' | 'height' | 'shrink';
  singleLine?: boolean;
  /** Colour of a line through the text; no line if absent. */
  struck?: string;
}

export interface TextChild extends ChildBase, TextStyleData {
  kind: 'text';
  /** Whether the text can contain links that the player can press. */
  rich?: boolean;
}

export interface InputChild extends ChildBase, TextStyleData {
  kind: 'input';
  prompt?: string;
  maxLength?: number;
  /** Allowed characters, written as in a regular expression's brackets: '0-9', 'a-zA-Z'. */
  restrict?: string;
  password?: boolean;
  keyboard?: 'text' | 'number' | 'email' | 'tel';
}

export interface GraphChild extends ChildBase {
  kind: 'graph';
  shape?: 'rect' | 'ellipse' | 'polygon' | 'dashes';
  fill?: string;
  fillAlpha?: number;
  line?: number;
  lineColor?: string;
  corner?: number;
  points?: number[];
  /** Length of the dashes of a dashed line, and of the gaps between them. */
  dash?: [length: number, gap: number];
}

export interface GroupChild extends ChildBase {
  kind: 'group';
  layout?: 'horizontal' | 'vertical';
  gap?: number;
  /** Whether hidden members of the group take no space. */
  skipHidden?: boolean;
  /** Whether the members are centred in the group. */
  centred?: boolean;
  /** Names of members that are stretched to fill the space that the others leave. */
  fillers?: string[];
}

export interface ComponentChild extends ChildBase {
  kind: 'component';
  src: string;
  title?: string;
  icon?: string;
  selectedTitle?: string;
  selectedIcon?: string;
  titleColor?: string;
  titleSize?: number;
  selected?: boolean;
  /** For a button: the page that it selects, and the controller of the parent component that has this page. */
  related?: { controller: string; page: number };
  /** Pages that the child's own controllers show at the start, by controller name. */
  pages?: Record<string, number>;
  /** Texts for children of this component, by child name. */
  texts?: Record<string, string>;
  value?: number;
  max?: number;
  min?: number;
  items?: { title: string; icon?: string; value?: string }[];
}

export interface ListChild extends ChildBase {
  kind: 'list';
  layout: 'column' | 'row' | 'flowHorizontal' | 'flowVertical' | 'pages';
  item?: string;
  lineGap?: number;
  columnGap?: number;
  lineCount?: number;
  columnCount?: number;
  align?: 'left' | 'center' | 'right';
  valign?: 'top' | 'middle' | 'bottom';
  selection?: 'single' | 'multiple' | 'multipleSingleClick' | 'none';
  /** Name of a controller of the parent component. Its page number is always the index of the selected row. */
  controller?: string;
  autoResizeItem?: boolean;
  /** Whether the parent component becomes lower if there are few rows. */
  fitsRows?: boolean;
  overflow?: 'hidden' | 'scroll';
  scroll?: ScrollData;
  items?: {
    url?: string;
    title?: string;
    icon?: string;
    name?: string;
    selected?: boolean;
    pages?: Record<string, number>;
  }[];
  tree?: { indent: number; clickToExpand?: 0 | 1 | 2 };
}

export interface TransitionData {
  name: string;
  /** Starts the transition whenever the component enters the stage. */
  auto?: { times?: number; delay?: number };
  /** Length of the transition in milliseconds. */
  duration: number;
  keys: TransitionKey[];
}

/**
 * A change of one property. `target` is the name of a child, or '' for the component itself. Without `end`, the
 * property is set to `start` at `time`.
 * 'xy' is relative to the child's position before the first play. A null in a pair leaves that number unchanged.
 */
export interface TransitionKey {
  time: number;
  target?: string;
  property:
    | 'xy'
    | 'size'
    | 'scale'
    | 'pivot'
    | 'alpha'
    | 'rotation'
    | 'skew'
    | 'visible'
    | 'color'
    | 'filter'
    | 'clip'
    | 'transition'
    | 'shake'
    | 'text'
    | 'icon'
    | 'none';
  start?: unknown;
  end?: unknown;
  duration?: number;
  ease?: string;
  repeat?: number;
  yoyo?: boolean;
  /** Name by which code can set a hook that runs at this time. */
  label?: string;
}
