import { CITY_MISSIONS, COUNTED_CITY_MISSIONS, LevelMission } from './rules';
import { cityName } from '../core/names';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';

import type { ComponentBasis } from '../ui/framework/ComponentBasis';
// A mission that the legion must do for its next level, for example "Have 5 members".

const IN_BRACKETS_TEXT = 601820;

/** Missions to reach a large amount, which is shown in short form. */
const AMOUNT_MISSIONS: readonly number[] = [LevelMission.POWER, 1022];

export type LevelMissionRow = UiOf<'Legion/LegionLevelup.list_task_item'>;

interface Mission {
  row: TableRows['FACTION_TASK'];
  /** Progress of the legion. */
  reachNum: number;
  /** Above 0 when the mission is done. */
  state: number;
}

/** Draws a mission with its progress. An open one has a button that leads to the place where it can be done. */
export function drawLevelMission(mission: Mission, item: LevelMissionRow, window: ComponentBasis): void {
  const { row, reachNum: progress, state } = mission;
  const isDone = state > 0;
  const isAmount = AMOUNT_MISSIONS.includes(row.missiontype);
  item.setPage('c_state', isDone);
  item.getChild('text_title').text = ComFunConfig.formate2(row.desc, missionValues(row));
  // The goal of a mission is an amount in `param`, or a number of times in `times`.
  item.getChild('text_num').text = isAmount
    ? `(${ComFunConfig.frameAbridgeCurrAndNeed4(progress, Number(splitList(row.param)[0]))})`
    : TemplateReader.getLanguageById2(IN_BRACKETS_TEXT, ComFunConfig.frameColorCurrAndNeed2(progress, row.times));

  const goButton = item.getChild('btn_go');
  goButton.visible = !isDone && !!row.pl_id;
  goButton.offAll(goButton);
  goButton.onClick(goButton, () => goToMission(row, window));
}

function goToMission({ funid, pl_id, pl_param }: TableRows['FACTION_TASK'], window: ComponentBasis): void {
  const showReason = true;
  const isLocked = funid > 0 && !FunctionManage.inst.IsOpenEx(`fun:${funid}`, showReason);
  if (!isLocked) ManageBasis.PanelManage.Jump(pl_id, pl_param, window);
}

/** Values that are not positive mean "any" and have no place in the title. */
const ifPositive = (value: number) => (value > 0 ? [value] : []);

/** Values for the placeholders in the title of a mission, for example the count and the level of cities to hold. */
function missionValues({ missiontype: missionType, param }: Pick<TableRows['FACTION_TASK'], 'missiontype' | 'param'>) {
  if (AMOUNT_MISSIONS.includes(missionType)) return [];
  if (CITY_MISSIONS.includes(missionType)) {
    const [city] = param.split(',');
    return [cityName(city)];
  }
  // `goal` is a city, a list of types of cities, or a level.
  const [count, goal = ''] = param.split(',');
  if (COUNTED_CITY_MISSIONS.includes(missionType)) return [cityName(goal), ...ifPositive(Number(count))];
  if (missionType === LevelMission.HOLD_CITIES) return [count, ...ifPositive(levelOfCities(goal))];
  return [count, ...ifPositive(Number(goal))];
}

/** The level of the cities with these types, such as "13:23". Players know the last digit of a city's type as its level. */
function levelOfCities(cityTypes: string): number {
  const [firstCityType] = cityTypes.split(':');
  return Number(firstCityType) % 10;
}
