import { stage } from '../engine/Stage';
import { SysGameConfig } from './SysGameConfig';

/**
 * Whether the current tap repeats the last one on the same spot, as when a player claims row after row. Such a tap must
 * not open another window or undo anything. Never true during the tutorial, whose steps often use one spot.
 */
export const isRepeatedTap = (): boolean => stage.input.isRepeatedTap && !SysGameConfig.GUIDE_ONGOING;
