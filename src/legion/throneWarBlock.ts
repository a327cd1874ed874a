import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { KING } from '../court/powerRules';
import type { UiOf } from '../engine/ui/UiComponent';
import { DynastyLogic } from '../court/DynastyLogic';
import { MinisterLogic } from '../court/MinisterLogic';
import { NpcCounterattackLogic } from '../events/NpcCounterattackLogic';
import { CharData } from '../player/CharData';
import type { Page } from '../ui/framework/Page';
import { LegionData } from './LegionData';

// The part of the legion's overview that shows the throne war, in which legions fight for the throne of the server's
// king. Before and during a war it shows the time until the war begins or ends, otherwise the last result.

type View = UiOf<'Legion/LegionInterior'>;

/** Pages of the controller `Dynasty`: what is shown about the throne war. */
enum ThroneWarPage {
  TIME,
  LAST_RESULT,
  NO_RESULT,
}
const LAST_RESULT_TEXT = 601425;
const UNRANKED_TEXT = 601427;
const OPENS_AT_TEXT = 601540;
/** Shows the scores of the previous throne war. */
const LAST_WAR = { showType: 1 };

/** Shows when the throne war begins or ends, otherwise its last result. If it is not open, shows the reason. */
export function updateDynasty(view: View): void {
  const { inst } = DynastyLogic;
  const isLevelReached = FunctionManage.inst.IsOpen(FunctionManageIdx.DYNASTY_HEGMONY);
  const isSeason = ManageBasis.CrossServerLogic.isCrossService();
  const isLocked = !isLevelReached || isSeason || NpcCounterattackLogic.inst.isBeforeThrone();
  view.setPage('state', isLocked);
  view.getChild('btn_dynasty').visible = !isLocked;
  view.getChild('text_dy_locked').text = reasonForLock(isLevelReached, isSeason);
  if (isLocked) return;

  const isAnnounced = !!ManageBasis.ActivityLogic?.getDataByDefineType(ActivityDefineType.DYNASTY);
  if (isAnnounced && CharData.time < inst.getEndTime()) showThroneWarTime(view);
  else showLastThroneWar(view);
}

/** Shows when the throne war begins or, while it is fought, when it ends. */
function showThroneWarTime(view: View): void {
  const { inst } = DynastyLogic;
  const now = CharData.time;
  const start = inst.getStarTime();
  const hasBegun = now >= start;
  const secondsLeft = Math.ceil((hasBegun ? inst.getEndTime() : start) - now);
  view.setPage('Dynasty', ThroneWarPage.TIME);
  view.getChild('text_dy_time').text = TemplateReader.getLanguageById2(
    hasBegun ? Text.WAR_ENDS_IN : Text.WAR_STARTS_IN,
    ComFunConfig.frameTime(secondsLeft),
  );
  view.getChild('btn_dynasty').title = TemplateReader.getLanguageById(Text.DYNASTY);
}

/** Shows the legion's rank in the last throne war, and the king. */
function showLastThroneWar(view: View): void {
  const { m_data: throneWar } = DynastyLogic.inst;
  const rank = throneWar.getLastRank(LegionData.inst.legionID);
  const king = MinisterLogic.inst.getMinisterDataByMinisterID(KING);
  view.setPage('Dynasty', throneWar.aryLastGroup.length ? ThroneWarPage.LAST_RESULT : ThroneWarPage.NO_RESULT);
  view.getChild('text_dy_num').text = rank ? String(rank) : TemplateReader.getLanguageById(UNRANKED_TEXT);
  view.getChild('text_fy_name').text = king?.playerName ?? '';
  view.getChild('btn_dynasty').title = TemplateReader.getLanguageById(rank ? LAST_RESULT_TEXT : Text.DYNASTY);
}

/** Opens the scores of the last throne war if the legion took part and no new one is announced, otherwise its event. */
export function toDynasty(view: View, page: Page): void {
  const rank = DynastyLogic.inst.m_data.getLastRank(LegionData.inst.legionID);
  const isResultShown = view.getController('Dynasty').selectedIndex === ThroneWarPage.LAST_RESULT;
  if (isResultShown && rank) openPanel(P.HMAP_SHOW_SCOREDETAIL, LAST_WAR);
  else ManageBasis.PanelManage.Jump(`-1:${P.AC_EVENT}`, 'tab:3,close:1,reopen:0', page);
}

/** Why there is no throne war for the player now. Without a season, the first attack of the computer players is running. */
function reasonForLock(isLevelReached: boolean, isSeason: boolean): string {
  if (isLevelReached) return TemplateReader.getLanguageById(isSeason ? Text.NOT_IN_SEASON : Text.AFTER_COUNTERATTACK);
  const neededLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.DYNASTY_HEGMONY);
  return TemplateReader.getLanguageById2(OPENS_AT_TEXT, neededLevel);
}
