import type { ComPublicData } from '../../core/ComPublicData';
import type { PanelManageIdx } from '../../core/PanelManageIdx';
import type { PanelManageLayer } from '../../core/PanelManageLayer';
import type { ComponentBasis } from './ComponentBasis';

// `any`, because each panel class has its own type of UI component.
export type PanelClass = new () => ComponentBasis<any>;

/** Registration of a panel. */
export interface PanelRow {
  name: PanelManageIdx;
  /** Name of the panel's class for error reports and statistics, also before the class is loaded. */
  className: string;
  /** Undefined until `load` has finished. */
  _class?: PanelClass;
  load?: () => Promise<PanelClass>;
  /** UI packages that the panel needs, including those of the pages that it can show. */
  resName: string[];
  parentID: PanelManageLayer;
  /** The panel opens only if this game feature is open to the player. */
  functionID?: number;
  /** Only members of a legion can open the panel. */
  isLegion?: boolean;
  /** Whether the panel lies behind the others of its layer. */
  addChildMin?: boolean;
  /**
   * The panel shows rewards. Nothing closes it without a request of the player, and taps are ignored until the player
   * had time to see it. Further rewards wait until it is closed (`inTurn`) or replace the shown ones (`last`).
   */
  showsPrizes?: 'inTurn' | 'last';
  /**
   * Whether the player can write a message in the panel. Such a panel stays open when the panel from which it was
   * opened closes, so that the text is not lost.
   */
  isForWriting?: boolean;
  /** Creates the panel's record, if it needs more than a plain `ComPublicData`. */
  record?: () => ComPublicData;
}
