import type { ObtainItemSwapData } from './ObtainItemSwapData';
import { ObtainItemSwapData1 } from './ObtainItemSwapData1';

/** The same where passes have numbers, headings or notes of their own. */
export class ObtainItemSwapData2 extends ObtainItemSwapData1<string | ObtainItemSwapData> {}
