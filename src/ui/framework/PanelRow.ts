import type { ComPublicData } from '../../core/ComPublicData';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import type { PanelManageLayer } from '../../core/PanelManageLayer';
import type { ComponentBasis } from './ComponentBasis';

// Whatever its content is.
export type PanelClass = new () => ComponentBasis<any>;

/** What the panel manager knows of a panel. */
export interface PanelRow {
  name: PanelManageIdx;
  /** The class's name as data: records and reports are found by it. */
  className: string;
  /** Missing until `load` has brought it. */
  _class?: PanelClass;
  load?: () => Promise<PanelClass>;
  /** UI packages that it needs, those of pages that it may host included. */
  resName: string[];
  parentID: PanelManageLayer;
  /** Refused while this function is closed. */
  functionID?: number;
  /** For members of a legion. */
  isLegion?: boolean;
  addChildMin?: boolean;
  /**
   * It shows what the player has won or paid for: nothing that comes by itself closes it, nor a tap before it was seen.
   * What he wins meanwhile waits for its turn, or takes the place of the last.
   */
  showsPrizes?: 'inTurn' | 'last';
  /** The player may be writing in it, to people who have nothing to do with where it was opened: it stays when that is over. */
  isWrittenIn?: boolean;
  /** Makes the record with which it is opened, where that is more than a plain one. */
  record?: () => ComPublicData;
}
