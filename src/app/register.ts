import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { ComOnloading } from '../ui/framework/ComOnloading';
import { MainScreenshot } from '../ui/framework/MainScreenshot';
import { PanelManage } from '../ui/framework/PanelManage';
import { SceneJumpAnim } from '../ui/framework/SceneJumpAnim';
import { GameResLoading } from './GameResLoading';

const { MAINUI, TOPLAYER } = PanelManageLayer;
PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.COMMON_ONLOADING,
    className: 'ComOnloading',
    _class: ComOnloading,
    resName: ['Common'],
    parentID: TOPLAYER,
  },
  {
    name: PanelManageIdx.GAME_RES_LOADING,
    className: 'GameResLoading',
    _class: GameResLoading,
    resName: ['Common', 'NewLgoinLoad'],
    parentID: TOPLAYER,
  },
  {
    name: PanelManageIdx.MAIN_SCREENSHOT,
    className: 'MainScreenshot',
    _class: MainScreenshot,
    resName: [],
    parentID: MAINUI,
  },
  {
    name: PanelManageIdx.SCENE_JUMP_ANIM,
    className: 'SceneJumpAnim',
    _class: SceneJumpAnim,
    resName: ['Common', 'SceneSwitch'],
    parentID: TOPLAYER,
  },
);
