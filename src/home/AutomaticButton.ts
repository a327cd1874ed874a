import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { BuildData } from './BuildData';
import { ConditionKind } from './rules';

/** The function "automatic building", which opens at a certain player level. */
const AUTOMATIC = FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT;

/** Pages of the controller "c_resources": what automatic building is waiting for. */
enum Missing {
  NOTHING,
  RESOURCES,
  /** Another building or the player must first have a higher level. */
  LEVEL,
}

/** The button of automatic building in the main interface. */
export class AutomaticButton {
  constructor(private readonly view: UiOf<'MainInterface/MainInterface_Queue'>) {
    view.getChild('btn_result').onClick(this, this.onAutomatic);
  }

  /** Draws the button of automatic building: it swings while that runs, and has a mark for what it is waiting for. */
  show(): void {
    const button = this.view.getChild('btn_result');
    const swing = button.getTransition('ani_build');
    const isRunning = BuildData.isAutoCreating;
    if (isRunning && !swing.playing) swing.repeat();
    else if (!isRunning) swing.stop(true);
    button.setPage('c_state', isRunning);
    const isOpen = FunctionManage.inst.IsOpen(AUTOMATIC);
    const { hasIdleBuildQueue: hasIdleQueue } = BuildData.instance;
    button.setPage('c_resources', isOpen && hasIdleQueue ? missingForNextBuilding() : Missing.NOTHING);
    const hasNews = BuildData.instance.isHaveAutoCreateResult() || BuildData.isHaveAutoCreateItem();
    button.setPage('c_red', isOpen && hasNews);
  }

  /** Opens automatic building, or says from which player level it is available. */
  private onAutomatic(): void {
    if (FunctionManage.inst.IsOpen(AUTOMATIC)) {
      openPanel(P.BUILD_AUTO_CREATE_RESULT);
      return;
    }
    const row = FunctionManage.inst.getMixFunctionTm(AUTOMATIC);
    openPanel(P.COMMON_ITEM_ACCESSPOPUP, {
      itemID: D.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, row?.lv, row?.name),
    });
  }
}

/** What automatic building lacks for the next building that it has chosen. */
function missingForNextBuilding(): Missing {
  const { state } = BuildData.getAutoCreateBuildState();
  // 0: nothing is missing. Below 0: everything is built.
  if (state <= 0) return Missing.NOTHING;
  return state === ConditionKind.RESOURCE ? Missing.RESOURCES : Missing.LEVEL;
}
