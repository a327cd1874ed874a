import { stage } from '../engine/Stage';
import { SysGameConfig } from './SysGameConfig';

/** Whether the press that is being handled was meant to do again what the last one did there, such as claiming the next row. It neither leads away nor takes back. The tutorial leads through its steps with presses on one spot. */
export const isRepeatedTap = (): boolean => stage.input.isRepeatedTap && !SysGameConfig.GUIDE_ONGOING;
