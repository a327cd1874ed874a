import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneType } from '../../core/SceneType';
import { showMap } from '../../core/showMap';
import { KINGS_TREASURE } from '../BaseTreasureClass';
import { PalaceData } from '../PalaceData';

/** Opens the field map, and moves it to the king's treasure if there is one. */
export function goToTreasure(): void {
  if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.RMAP)) return;
  // A treasure that has not been opened is not on the map yet.
  if (PalaceData.inst.getTreasureInfo(KINGS_TREASURE)) {
    const { ResouMapLogic } = ManageBasis.classes;
    ResouMapLogic.SpecialResJumpID = String(KINGS_TREASURE);
    // The field map requests the treasure's place only when it opens. If it is open already, request the place here.
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.RMAP) ResouMapLogic.sendGetSpecialQinHuangTreasureInfo();
  }
  showMap(SceneType.RMAP);
}
