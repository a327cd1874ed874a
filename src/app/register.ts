import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { PanelManage } from '../ui/framework/PanelManage';
import { SceneJumpAnim } from '../ui/framework/SceneJumpAnim';
import { GameResLoading } from './GameResLoading';

const { TOPLAYER } = PanelManageLayer;
PanelManage.initPanelObject.push(
  { name: PanelManageIdx.GAME_RES_LOADING, className: 'GameResLoading', _class: GameResLoading, resName: ['Common', 'NewLgoinLoad'], parentID: TOPLAYER },
  { name: PanelManageIdx.SCENE_JUMP_ANIM, className: 'SceneJumpAnim', _class: SceneJumpAnim, resName: ['Common', 'SceneSwitch'], parentID: TOPLAYER },
);
