import { ComFunConfig } from '../core/ComFunConfig';
import { cityName } from '../core/names';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { type LegionMission_DailyItem, MissionKind } from './LegionMission_Daily';
import type { LegionMission_PersonItem } from './LegionMission_Person';
import { fillMarkedRewards, PERFECT_MARK, PERFECT_OWN_MARK } from './markedRewards';
import { earnsPerfect } from './personMissions';

// Rows in the list of missions in the legion's overview: missions of the legion, and personal ones.

export type DailyRow = UiOf<'Legion/com_task_infor'>;
export type PersonRow = UiOf<'Legion/com_task_infor2'>;

/** Pages of the controller `c_state` in the row of a legion's mission. */
enum DailyPage {
  RUNNING,
  ANNOUNCED,
}

/** Pages of the controller `c_state` in the row of a personal mission. */
enum PersonalPage {
  NOT_BEGUN,
  UNDER_WAY,
  HEROES_BACK,
}

const NEXT_PUBLIC_TEXT = 601626;
const NEXT_PRIVATE_TEXT = 601625;

/** Draws a mission of the legion, with the time until it ends. An announced one shows when it begins. */
export function drawDaily(mission: LegionMission_DailyItem, item: DailyRow): void {
  const { settlementTime, refreshTime, perfectReward: perfect } = mission;
  const isAnnounced = !settlementTime;
  const timeText = (text: TextId, time: number) =>
    TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.max(0, time - CharData.time)));
  item.setPage('c_state', isAnnounced ? DailyPage.ANNOUNCED : DailyPage.RUNNING);
  item.getChild('text_name').text = isAnnounced ? titleOfAnnounced(mission) : titleOfRunning(mission);
  item.getChild('text_missiontime1').text = timeText(Text.MISSIONS_END_IN, settlementTime);
  item.getChild('text_missiontime2').text = timeText(Text.MISSION_OPENS_IN, refreshTime);
  fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), { perfect, mark: PERFECT_MARK });
}

/** Draws a mission for which the player sends heroes away, with the time until they return. */
export function drawPersonal(mission: LegionMission_PersonItem, item: PersonRow): void {
  const { row, finishTime } = mission;
  item.setPage('c_state', personalPage(mission));
  item.getChild('text_name').text = row.name;
  item.getChild('text_name').color = ResConfig.getTxtQulityColor(row.quality);
  item.getChild('text_finishtime').text = TemplateReader.getLanguageById2(
    Text.BACK_IN,
    ComFunConfig.frameTime(Math.max(0, finishTime - CharData.time)),
  );
  const perfect = earnsPerfect(mission) ? row.rewards_perfect : '';
  const rewards = [perfect, row.rewards].filter(Boolean).join(',');
  fillMarkedRewards(item.getChild('list_rewards'), rewards, { perfect, mark: PERFECT_OWN_MARK });
}

/** Title of a mission of the legion whose cities are not known yet. */
export const titleOfAnnounced = ({ type }: LegionMission_DailyItem): string =>
  TemplateReader.getLanguageById2(type === MissionKind.PUBLIC ? NEXT_PUBLIC_TEXT : NEXT_PRIVATE_TEXT, '');

/** Title of a mission of the legion, with the number of its cities for which it is done: "Hold Dover (1/3)". */
function titleOfRunning({ type, name, aryCity }: LegionMission_DailyItem): string {
  const title =
    type === MissionKind.PUBLIC ? name : TemplateReader.getLanguageById2(Text.HOLD, cityName(aryCity[0]?.[0]));
  if (!aryCity.length) return title;
  const doneCities = aryCity.filter(([, state]) => state === 1);
  return `${title} (${ComFunConfig.frameColorCurrAndNeed(doneCities.length, aryCity.length)})`;
}

function personalPage({ aryHeroID, finishTime }: LegionMission_PersonItem): PersonalPage {
  if (!aryHeroID.length) return PersonalPage.NOT_BEGUN;
  return CharData.time >= finishTime ? PersonalPage.HEROES_BACK : PersonalPage.UNDER_WAY;
}
