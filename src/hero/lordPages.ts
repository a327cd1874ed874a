/*
 * Importing this module is enough to append `Tactical` to `LordData.lordClass`; it exports
 * nothing.
 */
import { LordData } from '../player/LordData';
import { Tactical } from './tactics/Tactical';

LordData.lordClass.push({ name: 7, _class: Tactical });
