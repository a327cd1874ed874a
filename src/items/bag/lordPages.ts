/*
 * Loading this module appends `BagUI` to the shared list `LordData.lordClass`.
 */
import { LordData } from '../../player/LordData';
import { BagUI } from './BagUI';

LordData.lordClass.push({ name: 1, _class: BagUI });
