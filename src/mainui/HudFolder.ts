import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import type { PointerInfo } from '../engine/Input';
import { stage } from '../engine/Stage';
import { hitsAny } from '../engine/ui/onlyCloses';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';

export type FolderRow = UiOf<'MainInterface/menu_row'>;

const ROWS_PER_COLUMN = 6;
/** Width of the popup's border, and its smallest distance from the left edge of the screen. */
const EDGE = 8;
/** Width at the right edge of the screen that the popup leaves free, because other icons are there. */
const FREE_WIDTH_RIGHT = 98;
/** Events that close the popup: a tap on another part of the interface, or a scene change. */
const CLOSING_EVENTS = [GameEventType.MIANINTERFACE_ONCLICK_OTHER_HIDE_MOVE_GROUP, GameEventType.SCENE_CHANGE_BEGIN];

/** A popup (`card`) that lists the entries of a folder icon. A tap elsewhere closes it. */
export class HudFolder<T> {
  private entries: T[] = [];
  private icon: UiObject | null = null;
  private readonly list;

  constructor(
    private readonly card: UiOf<'MainInterface/menu_folder'>,
    draw: (entry: T, row: FolderRow) => void,
    press: (row: UiObject) => void,
  ) {
    this.list = card.getChild('lst_entries');
    this.list.setRenderer(this, (index, row) => draw(this.entries[index], row as FolderRow));
    this.list.on('clickitem', this, (row: UiObject) => {
      this.close();
      press(row);
    });
    card.visible = false;
  }

  get isOpen(): boolean {
    return this.card.visible;
  }

  findRow(name: string): UiObject | null {
    return this.isOpen ? (this.list.children.find((row) => row.name === name) ?? null) : null;
  }

  /** Makes the popup large enough for this number of rows, in columns of equal height. */
  private fitSizeTo(entryCount: number): void {
    const { card, list } = this;
    const columns = Math.ceil(entryCount / ROWS_PER_COLUMN);
    const rows = Math.ceil(entryCount / columns);
    const { width: rowWidth, height: rowHeight } = list.getChildAt(0)!;
    card.setSize(
      columns * rowWidth + (columns - 1) * list.columnGap + 2 * EDGE,
      rows * rowHeight + (rows - 1) * list.lineGap + 2 * EDGE,
    );
  }

  /** Centres the popup below the icon, or above it if there is no room below. Keeps it on the screen. */
  private placeBeside(icon: UiObject): void {
    const { card } = this;
    const part = card.parent!;
    const iconStart = positionIn(part, icon, 0, 0);
    const iconEnd = positionIn(part, icon, icon.width, icon.height);
    const isAtLowerEdge = iconEnd.y + card.height > part.height;
    const centred = (iconStart.x + iconEnd.x - card.width) / 2;
    const rightmost = part.width - card.width - FREE_WIDTH_RIGHT;
    card.setXY(
      Math.max(EDGE, Math.min(centred, rightmost)),
      isAtLowerEdge ? iconStart.y - card.height - EDGE : iconEnd.y,
    );
  }

  /** Opens the popup with these entries beside its icon. */
  open(entries: T[], icon: UiObject): void {
    this.entries = entries;
    this.icon = icon;
    this.list.numItems = entries.length;
    this.fitSizeTo(entries.length);
    this.placeBeside(icon);
    this.card.visible = true;
    this.setInFront(true);
    // The popup may be open already: remove its listeners before adding them again.
    GameEventManager.offAllCaller(this);
    for (const type of CLOSING_EVENTS) GameEventManager.on(type, this, this.close);
    stage.off('click', this, this.closeAfterTapElsewhere).on('click', this, this.closeAfterTapElsewhere);
  }

  /**
   * Closes the popup after a tap on another part of the main interface. The folder's icon handles taps on itself. Taps
   * on panels above the interface, such as the tutorial, do not close the popup.
   */
  private closeAfterTapElsewhere(info: PointerInfo): void {
    const { card, icon } = this;
    const hud = card.parent?.parent?.parent;
    if (hitsAny(info, hud?.node) && !hitsAny(info, card.node, icon?.node)) this.close();
  }

  /**
   * Moves the part of the interface that contains the popup in front of the others, because they would otherwise cover
   * a wide popup.
   */
  private setInFront(isInFront: boolean): void {
    const part = this.card.parent?.parent;
    if (part) part.sortingOrder = isInFront ? 1 : 0;
  }

  close(): void {
    this.card.visible = false;
    this.setInFront(false);
    GameEventManager.offAllCaller(this);
    stage.off('click', this, this.closeAfterTapElsewhere);
  }
}

/** Converts a point of the icon to a position in `host`. */
function positionIn(host: UiObject, icon: UiObject, x: number, y: number): { x: number; y: number } {
  const point = icon.localToStage(x, y);
  return host.stageToLocal(point.x, point.y);
}
