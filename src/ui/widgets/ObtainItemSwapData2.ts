import type { ObtainItemSwapData } from './ObtainItemSwapData';
import { ObtainItemSwapData1 } from './ObtainItemSwapData1';

/**
 * The results of a sweep, which wins beaten stages again without a battle. Each pass can have its own number, heading
 * or note.
 */
export class ObtainItemSwapData2 extends ObtainItemSwapData1<string | ObtainItemSwapData> {}
