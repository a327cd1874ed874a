import { getPanelIDByPanelID } from '../activity/runningActivities';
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
import { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';

// Button that opens the window of the subscription, which gives the player draws every day.

type PoolCard = UiOf<'Pub/Pub.list_recruit_item'>;

/** Numbers of the two subscriptions. */
const SUBSCRIPTIONS = [1, 2];
/** Name of the button in the list of buttons that have flown to their place. */
const BUTTON_KEY = 'Recruit_BtnGet';
/** Children of the pool's card that belong to the button. */
const BUTTON_PARTS = ['Recruit_BtnGet', 'Recruit_BtnGetLock', 'Recruit_BtnGetTitle', 'Recruit_BtnGetDesc'] as const;
/** `flyType` of the window `FUNCTION_OPEN`: the icon flies to the button `tarCom`. */
const TO_BUTTON = 1;

/** Shows the subscription button on a pool's card if `isOffered`. */
export function refreshRecuitSub(
  card: PoolCard,
  { isOffered, isInView }: { isOffered: boolean; isInView: boolean },
): void {
  // A copy of the button is flying to its place: the button itself must stay hidden until then.
  const isFlying = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.FUNCTION_OPEN);
  if (isFlying) return;
  const isHidden = !isOffered || SysGameConfig.NOSHOWPAYFLAG || !FunctionManage.inst.IsOpen(FunctionManageIdx.RECRUIT);
  card.setPage('Recruit_HideContro', isHidden);
  if (isHidden) return;
  const hasSubscribed = SUBSCRIPTIONS.some((kind) => ActivityRecruitSubLogic.m_data[kind]?.isOpen);
  card.setPage('Recruit_LockContro', hasSubscribed);
  const button = card.getChild('Recruit_BtnGet');
  button.offAll(card);
  button.onClick(card, jumpToRecruit);
  button.getChild('img_red').visible = ActivityRecruitSubLogic.getRedPoint();
  showOrFly(card, isInView);
}

/** Shows the button at its place. The first time that the player can see the button, it flies there. */
function showOrFly(card: PoolCard, isInView: boolean): void {
  const isNew = !isInSeenList(FLOWN_BUTTONS_LIST, BUTTON_KEY);
  const isFlying = isInView && isNew && flyToPlace(card.getChild('Recruit_BtnGet'));
  // While a copy of the button flies to its place, the button itself is transparent.
  for (const part of BUTTON_PARTS) card.getChild(part).alpha = isFlying ? 0 : 1;
}

/**
 * Opens the window that announces the subscription. From there, a copy of its button flies to the place of `button`.
 * Returns whether the window opens.
 */
function flyToPlace(button: UiObject): boolean {
  const funInfo = TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, FunctionManageIdx.RECRUIT);
  if (!funInfo) return false;
  return openPanel(PanelManageIdx.FUNCTION_OPEN, {
    ignoreHidePanle: true,
    funInfo,
    flyType: TO_BUTTON,
    tarCom: button,
    str_btnKey: BUTTON_KEY,
  });
}

/** Shows how long the subscription still lasts. With both subscriptions, the later end counts. */
export function refreshTimeReciutUpdate(card: PoolCard): void {
  const endsInMs = SUBSCRIPTIONS.map((kind) => ActivityRecruitSubLogic.m_data[kind]?.invalidTime ?? 0);
  const endTime = Math.max(0, ...endsInMs) / 1000;
  card.getChild('Recruit_txt').text = endTime ? ComFunConfig.frameTime(Math.max(endTime - CharData.time, 0)) : '';
}

function jumpToRecruit(): void {
  const panelID = ACTIVITY_TAB.ACTIVITY_RECRUIT_SUBSCRIBE;
  openPanel(getPanelIDByPanelID(panelID), { panelID });
}
