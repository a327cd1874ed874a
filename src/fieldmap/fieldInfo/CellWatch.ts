import { timer } from '../../engine/Timers';
import { type Details, type PartData, elementAt, liveDetailsAt } from './details';
import { MOVED_ROW_LOCK_MS } from '../../core/keepRows';
import { MarchKind } from '../rules';
import { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { SysGameConfig } from '../../core/SysGameConfig';

// The window `RMapFieldInfo` describes a cell that can change at any time: a march arrives or leaves, somebody fights the
// monster, or a server takes the plot.

/** What has happened on a cell since the last look. */
export enum CellChange {
  NONE,
  /** The window must be drawn again. */
  DETAILS,
  /** Another march is on the cell, or none. The window must be drawn again. */
  MARCH,
  /** What the window describes is gone, or the boss has come to the cell: the window must close. */
  OUTDATED,
}

/** The march that stands on a cell. In the tutorial the window shows none. */
export function marchOnCell({ pos }: Details): MarchingClass | null {
  return SysGameConfig.GUIDE_ONGOING ? null : ResouMapData.getMarchingStation2(pos.x, pos.y);
}

/** Knows what is on the cell that the window shows, and finds changes there. */
export class CellWatch {
  /** Last result of `buttonStateOf`. */
  private buttonState = buttonStateOf(this.cell);
  /** When the buttons of the window have last changed. */
  private changedAt = -Infinity;
  /** Id of the element on the cell, as far as the map knows it; 0 for none. */
  private knownElement = elementAt(this.cell.detailsData.pos);
  /** What the map knew about the cell at the last look. */
  private lastMapDetails = liveDetailsAt(this.cell.detailsData.pos);

  /** `cell`: what the window shows. `update` changes it. */
  constructor(readonly cell: PartData) {}

  /** Whether the player has had time to read the buttons since they have changed. */
  get areButtonsReadable(): boolean {
    return timer.now - this.changedAt >= MOVED_ROW_LOCK_MS;
  }

  /** Compares the cell with what the window shows, and takes over its changed details. */
  update(): CellChange {
    const { cell, lastMapDetails } = this;
    const { pos, resourceId } = cell.detailsData;
    // Until the cell is loaded, the map does not know what is on it.
    if (!ResouMapLogic.isCellLoaded(pos)) return CellChange.NONE;
    const elementNow = elementAt(pos);
    const marchNow = marchOnCell(cell.detailsData);
    // The window can open before the map has received the described element.
    const hasElementArrived = !this.knownElement && elementNow === resourceId;
    if (hasElementArrived) this.knownElement = elementNow;

    const isElementGone = elementNow !== this.knownElement;
    const isMarchGone = !!cell.collectingMarch && !marchNow;
    if (isElementGone || isMarchGone || marchNow?.marchingType === MarchKind.BOSS) {
      // The player may just be pressing a button: that press must not count.
      this.changedAt = timer.now;
      return CellChange.OUTDATED;
    }

    const isOtherMarch = marchNow !== cell.collectingMarch;
    cell.collectingMarch = marchNow;
    const mapDetails = liveDetailsAt(pos);
    const changedDetails = Object.entries(mapDetails).filter(
      ([name, value]) => String(value) !== String(lastMapDetails[name as keyof Details]),
    );
    this.lastMapDetails = mapDetails;
    // The map may have fewer details of an element that has just arrived.
    if (!hasElementArrived) Object.assign(cell.detailsData, Object.fromEntries(changedDetails));

    const buttonState = buttonStateOf(cell);
    const haveButtonsChanged = buttonState !== this.buttonState;
    if (haveButtonsChanged) this.changedAt = timer.now;
    this.buttonState = buttonState;
    if (isOtherMarch) return CellChange.MARCH;
    return haveButtonsChanged || changedDetails.length ? CellChange.DETAILS : CellChange.NONE;
  }
}

/**
 * State of the cell on which the buttons depend, as a text that can be compared: the march, its protection, and the
 * owner of the plot.
 */
function buttonStateOf({ detailsData: { pos }, collectingMarch: march }: PartData): string {
  const { x, y } = pos;
  const plot = [
    ResouMapData.getOccupiedServiceIDByXY(x, y),
    ResouMapData.IsCanOccupiedByXY(x, y),
    ResouMapData.mayGiveUp(x, y),
  ];
  return [march?.heroUIdsStr, march?.IsProtectiveTime(), ...plot].join(';');
}
