/*
 * Appends three page classes to the shared `LordData.lordClass` as a side effect of being
 * imported; it exports nothing.
 */
import { LordData } from '../../player/LordData';
import { TempleArtifact } from './TempleArtifact';
import { TempleDrumPart } from './TempleDrumPart';
import { TempleGodBeastPart } from './TempleGodBeastPart';

LordData.lordClass.push(
  { name: 2, _class: TempleDrumPart },
  { name: 3, _class: TempleArtifact },
  { name: 4, _class: TempleGodBeastPart },
);
