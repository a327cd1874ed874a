import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { APPLIES_ALSO_ON_CANCEL } from '../../ui/widgets/MessageBoxData';

const BEAST_CAN_GROW_TEXT = 1106027;
const GOD_BEASTS_PAGE = 1;
const DO_NOT_REMIND_KEY = 'HORSE_EVOLUTION_TIPS';

export const onClickBeast = () => openPanel(PanelManageIdx.TEMPLE_INFO, { idx: GOD_BEASTS_PAGE });

/** Reminds the player of a god beast that he can upgrade now, until he ticks "Do not remind me". */
export function remindOfBeast(): void {
  const isReminderOff = GameLocalStorage.getItem(DO_NOT_REMIND_KEY) === '1';
  if (isReminderOff) return;
  const canUpgradeBeast = CharData.godBeastCanUpTimes(1);
  if (!canUpgradeBeast) return;
  const goToBeasts = () => {
    ManageBasis.PanelManage.hideAllNoMainUI();
    onClickBeast();
  };
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
    popupID: MessageBoxID.GUIDE_SSMJ_TIPS,
    content: TemplateReader.getLanguageById(BEAST_CAN_GROW_TEXT),
    noLongerLgId: Text.DO_NOT_REMIND,
    noLongerType: APPLIES_ALSO_ON_CANCEL,
    IsMaskClick: false,
    // Each answer also stores whether the player has ticked "Do not remind me".
    okHandler: rememberChoice(goToBeasts),
    cancelHandler: rememberChoice(),
    closeHandler: rememberChoice(),
  });
}

/**
 * The message box has stored the player's "Do not remind me", also if he closed it with the cross: keeps it for good.
 */
function rememberChoice(then?: () => void): Callback {
  return Callback.of(null, () => {
    GameLocalStorage.setItem(DO_NOT_REMIND_KEY, MessageBox.IsPopupHide(MessageBoxID.GUIDE_SSMJ_TIPS) ? '1' : '0');
    then?.();
  });
}
