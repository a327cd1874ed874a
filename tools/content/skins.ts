import { QUALITY } from './palette';
import { CONTROLS } from './skins/controls';
import { FRAMES } from './skins/frames';
import { LIGHTS } from './skins/lights';
import { MATERIALS } from './skins/materials';
import type { Skin } from './skins/skin';
import { slot } from './skins/slots';

/** The frames and backgrounds of all screens, as items of package Common. */
export const SKINS: Record<string, Skin> = {
  ...FRAMES,
  ...MATERIALS,
  ...CONTROLS,
  ...LIGHTS,
  ...Object.fromEntries(QUALITY.map((_, quality) => [`slot_${quality}`, slot(quality)])),
};
