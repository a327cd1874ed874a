/**
 * The file `<Package>.fui`: JSON text in UTF-8. The content build writes it, UiPackage reads it.
 * Lengths are in stage units; `art.scale` pixels of an atlas make one unit. Colours are '#rrggbb'.
 * An optional field that is absent has its neutral value, so files stay small.
 */
export interface PackageFile {
  format: 1;
  name: string;
  /** Eight characters, for URLs in the id form. */
  id?: string;
  /** How many pages `<Package>_atlas<N>.png` there are. */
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

/** A rectangle on an atlas page in pixels; `ox`, `oy` are the pixels trimmed off at the left and top. */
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
  /** Nine-slice borders: left, top, right, bottom. */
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
  /** What the component is: a plain one when absent. */
  type?: 'label' | 'button' | 'progress' | 'slider' | 'combo' | 'scrollbar';
  pivot?: [number, number];
  anchor?: boolean;
  /** Whether its empty area takes presses (default true). */
  opaque?: boolean;
  overflow?: 'hidden' | 'scroll';
  /** Of what it shows when it hides the rest. */
  corner?: number;
  scroll?: ScrollData;
  /** Name of the child that masks the others. */
  mask?: string;
  maskInverted?: boolean;
  button?: ButtonData;
  progress?: ProgressData;
  slider?: SliderData;
  combo?: ComboData;
  controllers?: ControllerData[];
  transitions?: TransitionData[];
  children: ChildData[];
  /** Free text for the program. */
  data?: string;
}

export interface ControllerData {
  name: string;
  /** Page names, '' for a page that has only its number. */
  pages: string[];
  start?: number;
}

interface ButtonData {
  mode?: 'common' | 'check' | 'radio';
  /** What a press does to the whole button when no page of controller "button" says more. */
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

/** A side of this object tied to a side of the target: 'left-left', 'right-right', 'width-width', ... */
interface RelationData {
  /** Name of a sibling; absent = the parent. */
  target?: string;
  sides: string[];
  percent?: boolean;
}

/** One property of a child by page of a controller. `values[page]`, with `null` for "as laid out". */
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
  /** For 'visible': the pages that show it. */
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
  /** Name of the group that it belongs to. */
  group?: string;
  sorting?: number;
  data?: string;
  /** Shares of the parent's growth that go into x, width, y and height. */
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
  /** 'ui://Package/name', or a bare name of the same package. */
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
  /** Of a picture that covers its box. */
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
  /** How the field follows its text; 'both' when absent. */
  autoSize?: 'none' | 'both' | 'height' | 'shrink';
  singleLine?: boolean;
  /** The colour of a line through the text. */
  struck?: string;
}

export interface TextChild extends ChildBase, TextStyleData {
  kind: 'text';
  /** Takes presses on links. */
  rich?: boolean;
}

export interface InputChild extends ChildBase, TextStyleData {
  kind: 'input';
  prompt?: string;
  maxLength?: number;
  /** Allowed characters as in a character class: '0-9', 'a-zA-Z'. */
  restrict?: string;
  password?: boolean;
  keyboard?: 'text' | 'number' | 'email' | 'tel';
}

export interface GraphChild extends ChildBase {
  kind: 'graph';
  shape?: 'rect' | 'ellipse' | 'polygon';
  fill?: string;
  fillAlpha?: number;
  line?: number;
  lineColor?: string;
  corner?: number;
  points?: number[];
}

export interface GroupChild extends ChildBase {
  kind: 'group';
  layout?: 'horizontal' | 'vertical';
  gap?: number;
  /** Hidden members leave no gap. */
  skipHidden?: boolean;
  /** The members stand together in the middle. */
  centred?: boolean;
  /** Names of members that share the room that the others leave. */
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
  /** A button tied to a page of a controller of this component. */
  related?: { controller: string; page: number };
  /** Start pages of the instance's own controllers. */
  pages?: Record<string, number>;
  /** Further texts of named grandchildren, for parts with several texts. */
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
  /** Controller of this component that follows the selection. */
  controller?: string;
  autoResizeItem?: boolean;
  /** Its component becomes no higher than the rows need. */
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
  /** Starts when the component comes on stage. */
  auto?: { times?: number; delay?: number };
  /** Milliseconds from 0 of the time line to its end. */
  duration: number;
  keys: TransitionKey[];
}

/**
 * `target` is a child's name, '' the component itself. Without `end` the value is set at `time`.
 * 'xy' counts from the child's place before the first play; `null` in a pair leaves that number alone.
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
  /** Code hangs hooks on it. */
  label?: string;
}
