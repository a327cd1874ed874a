import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { text } from '../../core/languageText';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { CityData } from '../../worldmap/CityData';
import { goToCity } from '../../worldmap/goToCity';
import { LegionData } from '../LegionData';
import { type LegionMission_DailyItem, MissionKind } from '../LegionMission_Daily';
import { fillMarkedRewards, PERFECT_MARK } from '../markedRewards';
import { callLegionTo, rallyButtonOf } from './missionRally';
import { titleOfAnnounced } from '../missionBlockRows';
import { castlePicture } from '../legionNames';

// A mission of the legion in the list of today's missions, with a row for each of its cities.

const HOLD_TEXT = 601655;
const CHEST_TEXT = 601610;
const NOTHING_TEXT = 105674;
const PART_TEXT = 601627;
const ALL_TEXT = 601628;
const HELP_TEXT = 9900183;

const SPACE_AFTER_TITLE = 14;
/** Whether the legion has done its task in a city of a mission. */
const CITY_DONE = 1;
const WAR_FUNCTION = FunctionManageIdx.MAP_CITY_FIGHTING;

type CityRow = UiOf<'Legion/com_TaskSow.lst_item_item.lis_task_item_item'>;

export type MissionRow = UiOf<'Legion/com_TaskSow.lst_item_item'>;

/** Public missions are the same for all legions. */
const isPublic = ({ type }: LegionMission_DailyItem) => type === MissionKind.PUBLIC;
const kindOf = (mission: LegionMission_DailyItem) => (isPublic(mission) ? MissionKind.PUBLIC : MissionKind.PRIVATE);

/**
 * Shows a mission with its cities, its rewards and the time left. The next mission is listed too, but its cities are
 * unknown until it opens. In the `first` mission, the way to the next city is the main button of the page.
 */
export function drawDailyMission(mission: LegionMission_DailyItem, item: MissionRow, first: boolean): void {
  const { aryCity: cities, settlementTime, refreshTime, prestige, ratio2: rewardFactor } = mission;
  const isOpen = settlementTime > 0;
  const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - CharData.time));
  item.name = `mission_${mission.id}`;
  const isNextMission = !isOpen;
  item.setPage('c_state', isNextMission);
  item.setPage('c_double', isOpen && rewardFactor > 1);
  item.setPage('c_new', LegionData.isMissionDailyShowRedDot(kindOf(mission)));
  item.getChild('text_name').text = titleOf(mission);
  item.getChild('text_prestige').text = text(Text.PRESTIGE_GAINED, prestige);
  item.getChild('text_need').text = text(Text.TIMES_SO_MANY, rewardFactor);
  item.getChild('text_time').text = text(Text.MISSIONS_END_IN, timeUntil(settlementTime));
  item.getChild('text_open').text = text(Text.MISSION_OPENS_IN, timeUntil(refreshTime));

  const cityList = item.getChild('lis_task_item');
  const nextCity = cities.findIndex(([, state]) => state !== CITY_DONE);
  cityList.itemRenderer = (at, row: CityRow) => {
    drawCity(mission, cities[at], row);
    row.getChild('btn_jump').setPage('c_next', first && at === nextCity);
  };
  cityList.numItems = cities.length;

  drawRewards(mission, item);
  const [title, progress] = [item.getChild('text_name'), item.getChild('text_desc')];
  progress.x = title.x + title.textWidth + SPACE_AFTER_TITLE;
  item.getChild('text_new').x = progress.x + (progress.text ? progress.width : 0);
  const help = item.getChild('btn_help');
  help.offAll(help);
  help.onClick(help, () => explain(HELP_TEXT, help));
}

/** A private mission is about one city, so its title names that city. */
function titleOf(mission: LegionMission_DailyItem): string {
  const { settlementTime, aryCity, name } = mission;
  const isOpen = settlementTime > 0;
  if (!isOpen) return titleOfAnnounced(mission);
  return isPublic(mission) ? name : text(Text.HOLD, cityName(aryCity[0]?.[0] ?? 0));
}

/**
 * Shows the rewards of a mission, and which of them the legion has reached: the normal ones with the first city, the
 * perfect ones with all cities.
 */
function drawRewards(mission: LegionMission_DailyItem, item: MissionRow): void {
  const { aryCity: cities, normalReward, perfectReward } = mission;
  const doneCount = cities.filter(([, state]) => state === CITY_DONE).length;
  const hasNormal = doneCount > 0;
  const hasPerfect = hasNormal && doneCount === cities.length;
  item.getChild('text_desc').text =
    cities.length > 1 ? `(${ComFunConfig.frameColorCurrAndNeed(doneCount, cities.length)})` : '';
  item.getChild('text_box').text = text(CHEST_TEXT, text(reachedText(hasNormal, hasPerfect)));
  fillMarkedRewards(item.getChild('list_rewards'), mission.getReward(), {
    perfect: perfectReward,
    mark: PERFECT_MARK,
  });

  const box = item.getChild('btn_box');
  box.offAll(box);
  box.onClick(box, () =>
    openPanel(P.LEGION_MISSION_SEE_REWARD, {
      normalReward,
      perfectReward,
      normalState: Number(hasNormal),
      perfectState: Number(hasPerfect),
    }),
  );
}

/** Shows a city of a mission, whether the legion has done its task there, and buttons for a rally and the way there. */
function drawCity(mission: LegionMission_DailyItem, [id, state]: [id: number, state: number], row: CityRow): void {
  const city = CityData.inst.getCityInfo(id);
  row.name = `city_${id}`;
  row.setPage('c_state', state);
  const isForOwnLegion = !isPublic(mission);
  row.setPage('c_type', isForOwnLegion);
  row.setPage('c_jihuo', rallyButtonOf(city));
  row.getChild('text_desc').text = text(isForOwnLegion ? HOLD_TEXT : Text.TAKE_CITY, cityName(id));
  row.getChild('text_num').text = String(id);
  row.getChild('lod_castle').url = city ? castlePicture(city) : ResConfig.getCityIconByID(id, 'neutral');

  const rallyButton = row.getChild('btn_jihuo');
  rallyButton.title = text(city?.isFire() ? Text.CANCEL_RALLY : Text.RALLY);
  rallyButton.offAll(rallyButton);
  rallyButton.onClick(rallyButton, () => city && callLegionTo(city));

  const goButton = row.getChild('btn_jump');
  goButton.title = FunctionManage.inst.IsOpen(WAR_FUNCTION)
    ? text(Text.GO)
    : text(Text.FROM_LEVEL, FunctionManage.inst.getOpenLV(WAR_FUNCTION));
  // A city that was to be taken needs no more armies. One that must be held still may.
  goButton.visible = isForOwnLegion || state !== CITY_DONE;
  goButton.offAll(goButton);
  goButton.onClick(goButton, () => FunctionManage.inst.IsOpenAndPrompt(WAR_FUNCTION) && goToCity(id));
}

/** Which of a mission's rewards the legion has reached: none, the normal ones, or also the perfect ones. */
function reachedText(hasNormal: boolean, hasPerfect: boolean): TextId {
  if (hasPerfect) return ALL_TEXT;
  return hasNormal ? PART_TEXT : NOTHING_TEXT;
}
