import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityRecruitSubLogic } from '../activity/ActivityRecruitSubLogic';
import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { FLOWN_BUTTONS_LIST, isInSeenList } from '../core/seenList';
import { CharData } from '../player/CharData';

// Button that opens the window of the subscription, which gives the player draws every day.

type Pool = UiOf<'Pub/Pub.list_recruit_item'>;

const KINDS = [1, 2];
const KEY = 'Recruit_BtnGet';
const PARTS = ['Recruit_BtnGet', 'Recruit_BtnGetLock', 'Recruit_BtnGetTitle', 'Recruit_BtnGetDesc'] as const;
const FLIES = 1;

/**
 * Shows the subscription button if `offered`. The button flies to its place the first time that the player can see it.
 */
export function refreshRecuitSub(item: Pool, offered: boolean, inView: boolean): void {
  if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FUNCTION_OPEN)) return;
  const hidden = !offered || SysGameConfig.NOSHOWPAYFLAG || !FunctionManage.inst.IsOpen(FunctionManageIdx.RECRUIT);
  item.setPage('Recruit_HideContro', hidden);
  if (hidden) return;
  item.setPage(
    'Recruit_LockContro',
    KINDS.some((kind) => ActivityRecruitSubLogic.m_data[kind]?.isOpen),
  );
  const button = item.getChild('Recruit_BtnGet');
  button.offClick(jumpToRecruit, jumpToRecruit);
  button.onClick(jumpToRecruit, jumpToRecruit);
  button.getChild('img_red').visible = ActivityRecruitSubLogic.getRedPoint();
  const funInfo = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, FunctionManageIdx.RECRUIT);
  const flies =
    inView &&
    !isInSeenList(FLOWN_BUTTONS_LIST, KEY) &&
    !!funInfo &&
    openPanel(PanelManageIdx.FUNCTION_OPEN, {
      ignoreHidePanle: true,
      funInfo,
      flyType: FLIES,
      tarCom: button,
      str_btnKey: KEY,
    });
  for (const part of PARTS) item.getChild(part).alpha = flies ? 0 : 1;
}

export function refreshTimeReciutUpdate(item: Pool): void {
  const until = Math.max(0, ...KINDS.map((kind) => ActivityRecruitSubLogic.m_data[kind]?.invalidTime ?? 0)) / 1000;
  item.getChild('Recruit_txt').text = until ? ComFunConfig.frameTime(Math.max(until - CharData.time, 0)) : '';
}

function jumpToRecruit(): void {
  const panelID = ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE;
  openPanel(ActivityLogic.inst.getPanelIDByPanelID(panelID), { panelID });
}
