/*
 * Registers the reset animation's logic and its two windows, whose classes are passed as a dynamic
 * import instead of a static one.
 */
import { addHooks } from '../../core/features';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { ResetShow } from './ResetShow';

addHooks({ ResetShow });

const parentID = PanelManageLayer.PANELLAYER;
/**
 * Each `_class` matches an export name of `./panels`.
 */
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.EPICTASKS_WRTINGOFF, _class: 'Writingoff', resName: ['Common', 'Rise'], parentID },
  { name: PanelManageIdx.EPICTASKS_CITYSUBMERGE, _class: 'CitySubmerge', resName: ['Common'], parentID },
);

/**
 * Merges the types of these panels into the shared interface.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
