/*
 * Turns a group of missions or one achievement into a list of goals and a button whose effect
 * depends on the state. `update` derives `goals` and `state` from the rows, on `show` and again
 * with each mission reply. `drawGoal` and `onClickButton` rely on these two fields, so a change to
 * the rows takes effect only after another `update`. In READY the button asks for the reward, in
 * OPEN it leads to an unfinished goal, and in the other states it does nothing.
 */
import { GameEventManager } from '../core/GameEventManager';
import { cityName } from '../core/names';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { WorldMapData } from '../worldmap/WorldMapData';
import { showCity } from '../worldmap/goToCity';
import { goToMission, progressText, scopeText } from './CrossHegemonyCom';
import { type Achievement, isClaimed, type Mission, progressOfRow } from './FourWarWgbyData';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { CITY_LISTS, groupOf, isComplete } from './seasonRules';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
const TAKE_TEXT = 110082;
/**
 * The numbers are passed directly to the view's `c_state`, so their order has to match the pages
 * there.
 */
enum State {
  OPEN,
  READY,
  CLAIMED,
  NOTHING_TO_OPEN,
}

export interface CrossPersonalData {
  type: 'mis' | 'ach';
  /**
   * Needs at least one row. The first row supplies the title, description, picture, rewards and
   * claimed state for the whole group; the last one helps to decide whether there is a place to
   * open.
   */
  aryInfo: readonly (Mission | Achievement)[];
}

interface Goal {
  text: string;
  cur: number;
  tar: number;
  /**
   * Set only for missions that list cities.
   */
  city?: number;
}

/** Page of the season window (contest of four servers) that shows one group of missions or one achievement. */
export class CrossPersonalCom extends Page<'ActivityCross/CrossPersonal'> {
  private shownData: CrossPersonalData | null = null;
  private goals: Goal[] = [];
  private state = State.OPEN;

  /** `closeWindow` closes the window before the scene changes. */
  constructor(private readonly closeWindow: () => void) {
    super('ActivityCross/CrossPersonal');
    this.view.getChild('lst_mission').setRenderer(this, this.drawGoal);
    this.view.getChild('btn_add').onClick(this, this.onClickButton);
  }

  show(data: CrossPersonalData): void {
    this.onHide();
    this.shownData = data;
    this.update();
    // Only `show` scrolls to the top. A reply that merely runs `update` does not move the list
    // from here.
    this.view.getChild('lst_mission').scrollToView(0);
    GameEventManager.onMsg(API.ProtoFourWar_FourWarWgbyReq, this, this.update, []);
    showSeasonTime(this, this.view.getChild('text_time'));
  }

  /**
   * Judged by the first row alone. If true, that row's cities become the goals; otherwise each row
   * becomes one goal.
   */
  private get listsCities(): boolean {
    const row = this.shownData?.aryInfo[0];
    return !!row && 'param' in row && CITY_LISTS.includes(row.type);
  }

  private update(): void {
    if (!this.shownData) return;
    const { view } = this;
    const { aryInfo } = this.shownData;
    const firstRow = aryInfo[0];
    const last = aryInfo[aryInfo.length - 1];
    this.goals = this.listsCities ? cityGoalsOf(firstRow) : aryInfo.map(goalOf);
    const claimed = isClaimed(firstRow);
    // Cities can be shown on the map, so such a mission needs no jump target in its row.
    const canOpenPlace = !!last.pl_id || !!last.pl_param || this.listsCities;
    // CLAIMED is tested first, because a claimed group whose rows are complete would otherwise
    // become READY again. READY needs every row: with two of three complete, the state is OPEN, or
    // NOTHING_TO_OPEN if there is no target.
    this.state = claimed
      ? State.CLAIMED
      : aryInfo.every((row) => isComplete(progressOfRow(row)))
        ? State.READY
        : canOpenPlace
          ? State.OPEN
          : State.NOTHING_TO_OPEN;
    view.setPage('c_title', this.listsCities);
    view.setPage('c_state', this.state);
    view.getChild('title').text = firstRow.name || ('tab' in firstRow ? firstRow.tab : '');
    view.getChild('text_name').text = firstRow.desc;
    view.getChild('text_tips').text = scopeText(firstRow.scope);
    view.getChild('lod').url = firstRow.png ? ResConfig.getCrossAchieveBg(firstRow.png) : '';
    fillRewards(view.getChild('lst_rewards'), firstRow.rewards);
    // Comes after `goals` and `state` are set, because `drawGoal` reads both.
    view.getChild('lst_mission').numItems = this.goals.length;
    view.getChild('btn_add').showRedPoint(this.state === State.READY);
  }

  private drawGoal(index: number, item: UiOf<'ActivityCross/CrossPersonal.lst_mission_item'>): void {
    const { text, cur, tar } = this.goals[index];
    item.getChild('title').text = text;
    // A claimed goal is shown as full whatever its counter says: 3 of 10 is drawn as 10 of 10.
    item.getChild('text_dec').text = progressText({ cur: this.state === State.CLAIMED ? tar : cur, tar });
  }

  private onClickButton(): void {
    if (!this.shownData) return;
    const { type, aryInfo } = this.shownData;
    const row = aryInfo[0];
    // The reward of a mission is requested by the group of its id, that of an achievement by the
    // row's own id.
    if (this.state === State.READY)
      FourWarWgbyLogic.sendFourWarWgByGetRewardsReq(type, 'missionid' in row ? groupOf(row.missionid) : row.id);
    if (this.state !== State.OPEN) return;
    // City goals are sorted with the open ones first and then by id, so this picks the open city
    // with the lowest id.
    const next = this.listsCities ? this.goals.find(({ cur, tar }) => cur < tar)?.city : undefined;
    // Without such a city, the jump goes to the last row that is not complete, or to the first row
    // if none is found.
    if (next) this.goToCity(next);
    else goToMission(aryInfo.findLast((one) => !isComplete(progressOfRow(one))) ?? row, this);
  }

  /** Shows a city on the world map. If the player cannot reach that city yet, shows the last city that he can reach. */
  private goToCity(wanted: number): void {
    this.closeWindow();
    showCity(WorldMapData.getCityIsOpen(wanted) ? wanted : WorldMapData.getMaxCityId());
  }
}

/**
 * Makes a goal from the first progress entry of a row, so `progressOfRow` has to return at least
 * one. `desc` is used when `tips` is empty.
 */
function goalOf(row: Mission | Achievement): Goal {
  const [{ cur, tar }] = progressOfRow(row);
  return { text: row.tips || row.desc, cur, tar };
}

/** Goals of a mission that lists cities; cities still to be taken come first. */
function cityGoalsOf(row: Mission | Achievement): Goal[] {
  // The comparison turns "taken" into 0 or 1 and uses the city id for ties. City 3 taken, 9 open
  // and 5 open are therefore listed as 5, 9, 3.
  return progressOfRow(row)
    .map(({ key: city = 0, cur, tar }) => ({
      text: TemplateReader.getLanguageById2(TAKE_TEXT, cityName(city)),
      cur,
      tar,
      city,
    }))
    .sort((a, b) => Number(a.cur >= a.tar) - Number(b.cur >= b.tar) || a.city - b.city);
}
