import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';

// While an enemy is about to attack the player, a coloured frame around the screen warns him.

const FIELD_ALARM = 0;
const KING_WAR_ALARM = 2;

export function recvReturnAlarm({ alarmStatus }: { alarmStatus: boolean }): void {
  showAlarm(alarmStatus, FIELD_ALARM);
}

export function FactionKingReturnAlarm({ alarmStatus }: { alarmStatus: boolean }): void {
  showAlarm(alarmStatus, KING_WAR_ALARM);
}

/**
 * Shows or hides the coloured frame around the screen that warns of an attack. Cities, the treasure map and the king
 * war share this frame, so the end of an alarm hides it only if it shows an alarm of the same kind.
 */
function showAlarm(isOn: boolean, kind: number): void {
  const { PanelManage } = ManageBasis;
  if (isOn) {
    openPanel(PanelManageIdx.COMMON_WARNEFFECT, { static: kind });
    return;
  }
  const light = PanelManage.getPanelById(PanelManageIdx.COMMON_WARNEFFECT);
  if (light?.CurrStatic === kind) PanelManage.hidePanel(PanelManageIdx.COMMON_WARNEFFECT);
}
