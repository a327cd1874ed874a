import { GameLocalStorage } from '../core/GameLocalStorage';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionSkillData } from './LegionSkillData';

// What opens over the legion's window as soon as it is open: a hint, or a window that a link has requested.

export const HELP_OF_OFFICERS_TEXT = 9900123;
const DAILY_REMINDER_EVENT = 607001;
/** State of a city in a daily mission. */
const CITY_TAKEN = 1;

/** Shows at most one hint. Some of them belong to the legion's overview. Returns whether there was one. */
export function showHint(isOverview: boolean): boolean {
  return (isOverview && remindOfMissions()) || LegionLogic.popRecruitTip() || (isOverview && explainRecruits());
}

/** Shows a reminder once a day, as long as no city of a daily mission has been taken. */
function remindOfMissions(): boolean {
  const { aryTaskPublic: missions } = LegionData.inst.m_pLegionMission_Daily;
  // The missions arrive some seconds after login. Until then the reminder cannot be shown.
  if (!missions.length) return false;

  const key = SysGameConfig.GAME_STORAGE_LEGION_POPUP_TASK_TIME;
  const { time: now } = CharData;
  const lastCheck = Number(GameLocalStorage.getItem(key));
  GameLocalStorage.setItem(key, Math.floor(now));
  const isFirstCheckToday = !TimeUtil.isSameDay(lastCheck, now);
  // A player in the tutorial gets his first reminder on the next day.
  if (!isFirstCheckToday || SysGameConfig.GUIDE_ONGOING) return false;

  const isCityTaken = missions.some(({ aryCity }) => aryCity.some(([, state]) => state === CITY_TAKEN));
  return !isCityTaken && openPanel(P.ACTIVITY_OPENING, { ActivityNowID: DAILY_REMINDER_EVENT });
}

/** Explains once to leaders and deputies how a legion grows. */
function explainRecruits(): boolean {
  const key = SysGameConfig.GAME_STORAGE_LEGION_POPUP_HELP;
  if (SysGameConfig.GUIDE_ONGOING || GameLocalStorage.getItem(key) || !isOfficer()) return false;
  GameLocalStorage.setItem(key, 'ok');
  return openPanel(P.COMMON_DESCRIPTIONWINDOW, {
    LgID: HELP_OF_OFFICERS_TEXT,
    handler: Callback.of(null, LegionLogic.popRecruitTip),
  });
}

/** Opens the skills or the levy if a link has requested them (see `LegionInfoParam`). */
export function openRequestedWindow(request: string): void {
  if (request === 'OpenSkillLevelup') {
    const canRise = ({ m_nID, m_nLevel, m_nState }: LegionSkillData) => {
      const takesDonations = m_nState === 1;
      return takesDonations && !!TemplateReader.getLegionLevelById(m_nID, m_nLevel + 1);
    };
    const skillToRaise = LegionData.inst.m_aryLegionSkill.find(canRise);
    if (skillToRaise) openPanel(P.LEGION_SKILL_LEVELUP, { skillID: skillToRaise.m_nID });
  }
  // In "OpenMapHarvest_7", the window gets the "7".
  if (request.includes('OpenMapHarvest')) openPanel(P.LEGION_MAP_HARVEST, { param: request.split('_')[1] ?? '' });
}

/** Whether the player is the leader or a deputy. */
export const isOfficer = () => LegionData.inst.ownJob <= LegionData.LEGION_JOB_2;
