/*
 * Importing this module extends the shared list `LordData.lordClass` by two pages.
 */
import { LordData } from './LordData';
import { Military } from './Military';
import { Reputation } from './Reputation';

LordData.lordClass.push({ name: 5, _class: Reputation }, { name: 6, _class: Military });
