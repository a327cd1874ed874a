import type { ObtainItemSwapData } from './ObtainItemSwapData';
import { ObtainItemSwapData1 } from './ObtainItemSwapData1';

/** The results of a sweep whose passes can have their own numbers, headings or notes. */
export class ObtainItemSwapData2 extends ObtainItemSwapData1<string | ObtainItemSwapData> {}
