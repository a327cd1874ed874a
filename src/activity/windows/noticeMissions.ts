import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';

// The part of a notice that is about the missions of the legion: those of all members, and those of the player.

const PUBLIC_MISSIONS_TEXT = 601711;
const OWN_MISSIONS_TEXT = 601712;
/** State of a city in a mission: the mission's goal is reached there. */
const CITY_DONE = 1;

/** A mission of the legion. Times are in server seconds, 0 if there is none. */
interface Mission {
  aryCity: readonly (readonly [city: number, state: number])[];
  refreshTime: number;
  settlementTime: number;
}

/** Shows how many missions are completed, and the time until the last one ends or begins. */
export function showMissions(view: UiComponent<'ActivityOpen/com_openning'>): void {
  const { aryTaskPublic, aryTaskPrivate } = ManageBasis.classes.LegionData.inst.m_pLegionMission_Daily;
  const show = (
    countField: { text: string },
    timeField: { text: string },
    text: TextId,
    allMissions: readonly Mission[],
  ) => {
    // Missions that are only announced have no end yet. They are left out while others are running.
    const running = allMissions.filter(({ settlementTime: end }) => end);
    const missions = running.length ? running : allMissions;
    const completed = missions.filter(({ aryCity }) => aryCity.some(([, state]) => state === CITY_DONE)).length;
    countField.text = TemplateReader.getLanguageById2(text, frameColorCurrAndMax(completed, missions.length));
    timeField.text = missionTimeText(missions.at(-1));
  };
  show(view.getChild('text_name1'), view.getChild('text_time1'), PUBLIC_MISSIONS_TEXT, aryTaskPublic);
  show(view.getChild('text_name2'), view.getChild('text_time2'), OWN_MISSIONS_TEXT, aryTaskPrivate);
}

/** "count/total"; the count is red as long as it is lower. */
function frameColorCurrAndMax(count: number, total: number): string {
  const isComplete = count >= total;
  const countText = isComplete
    ? String(count)
    : ComFunConfig.frameColor(String(count), GameDataConfig.RGB_C_JINGSHIHONGColor);
  return `${countText}/${total}`;
}

/** The time until a mission ends, or until it begins if it is only announced. */
function missionTimeText(mission: Mission | undefined): string {
  const { refreshTime: begin = 0, settlementTime: end = 0 } = mission ?? {};
  const deadline = end || begin;
  if (!deadline) return '';
  const timeLeft = ComFunConfig.frameTime(Math.max(deadline - CharData.time, 0));
  return TemplateReader.getLanguageById2(end ? Text.MISSIONS_END_IN : Text.MISSION_OPENS_IN, timeLeft);
}
