import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { MessageBox } from '../ui/widgets/MessageBox';
import { APPLIES_ALSO_ON_CANCEL } from '../ui/widgets/MessageBoxData';
import { BuildData } from './BuildData';

const ASK_AUTOMATIC_TEXT = 713067;

/** Pages of the controller "c_auto": the state of automatic building. */
enum Automatic {
  NO_CONTRACT,
  /** The player has an item to start it. */
  HAS_CONTRACT,
  RUNNING,
  NOT_OPEN,
}

/** Offers to use a contract for automatic building, unless the player does not want to be asked. */
export function offerAutomaticBuilding(): void {
  const wantsNoQuestion = MessageBox.IsPopupHide(MessageBoxID.BUILD_AUTO_CREATE_ITEM);
  if (wantsNoQuestion || automaticPage() !== Automatic.HAS_CONTRACT) return;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
    noLongerType: APPLIES_ALSO_ON_CANCEL,
    popupID: MessageBoxID.BUILD_AUTO_CREATE_ITEM,
    content: TemplateReader.getLanguageById(ASK_AUTOMATIC_TEXT),
    okHandler: Callback.of(null, () => openPanel(P.BUILD_AUTO_CREATE_RESULT)),
  });
}

export function automaticPage(): Automatic {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT)) return Automatic.NOT_OPEN;
  if (BuildData.isAutoCreating) return Automatic.RUNNING;
  return BuildData.isHaveAutoCreateItem() ? Automatic.HAS_CONTRACT : Automatic.NO_CONTRACT;
}
