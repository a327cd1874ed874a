/*
 * Registers four framework panels through `addFirstPanels` as soon as the module is imported, and
 * derives the typing of `PanelTypes` from the same list, so each id and its class are written
 * together in one place.
 */
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { ComOnloading } from '../ui/framework/ComOnloading';
import { MainScreenshot } from '../ui/framework/MainScreenshot';
import { addFirstPanels } from '../ui/framework/addPanels';
import { SceneJumpAnim } from '../ui/framework/SceneJumpAnim';
import { GameResLoading } from './GameResLoading';

const { MAINUI, TOPLAYER } = PanelManageLayer;
const panels = addFirstPanels(
  { name: PanelManageIdx.COMMON_ONLOADING, _class: ComOnloading, resName: ['Common'], parentID: TOPLAYER },
  {
    name: PanelManageIdx.GAME_RES_LOADING,
    _class: GameResLoading,
    resName: ['NewLgoinLoad'],
    parentID: TOPLAYER,
  },
  { name: PanelManageIdx.MAIN_SCREENSHOT, _class: MainScreenshot, resName: [], parentID: MAINUI },
  {
    name: PanelManageIdx.SCENE_JUMP_ANIM,
    _class: SceneJumpAnim,
    resName: ['Common', 'SceneSwitch'],
    parentID: TOPLAYER,
  },
);

/**
 * Merges these panels into the interface declared in `core/features`. Here `panels` is needed only
 * for its type.
 */
declare module '../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
