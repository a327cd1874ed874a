import { GameEventManager } from '../../core/GameEventManager';
import { cityName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { WorldMapData } from '../../worldmap/WorldMapData';
import { showCity } from '../../worldmap/goToCity';
import { goToMission, progressText, scopeText } from './CrossHegemonyCom';
import { type Achievement, isClaimed, isMission, type Mission, progressOfRow } from './FourWarWgbyData';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { CITY_LISTS, groupOf, isComplete } from './seasonRules';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
const TAKE_TEXT = 110082;
/** What the button at the bottom does. Values are pages of `c_state`. */
enum State {
  /** Leads to the place where the player can make progress. */
  GO,
  CLAIM,
  CLAIMED,
  /** The button is grey: there is no place to go to. */
  NOWHERE_TO_GO,
}

export interface CrossPersonalData {
  type: 'mis' | 'ach';
  /**
   * The missions of a group, or a single achievement. The first row has the texts, the picture and the reward of the
   * page.
   */
  aryInfo: readonly (Mission | Achievement)[];
}

/** A line of the page: what to do, and how much of it is done. An achievement that asks for cities has one for each. */
interface Goal {
  text: string;
  cur: number;
  tar: number;
  /** The city that has to be taken. */
  city?: number;
}

/**
 * Page of the season window (contest of four servers) that shows one group of missions or one achievement. `show`
 * receives its table rows, and `update` draws the goals with their progress. The button claims the reward, or leads to
 * the place where the player can make progress. `FourWarWgbyLogic` keeps progress and claims; a change calls `update`.
 */
export class CrossPersonalCom extends Page<'ActivityCross/CrossPersonal'> {
  private shownData: CrossPersonalData | null = null;
  private goals: Goal[] = [];
  private state = State.GO;

  /** `closeWindow` closes the window before the scene changes. */
  constructor(private readonly closeWindow: () => void) {
    super('ActivityCross/CrossPersonal');
    this.view.getChild('lst_mission').setRenderer(this, this.drawGoal);
    this.view.getChild('btn_add').onClick(this, this.onClickButton);
  }

  /** Called when the player opens a tab with missions or an achievement. */
  show(data: CrossPersonalData): void {
    // Removes the listeners for what was shown before.
    this.onHide();
    this.shownData = data;
    this.update();
    this.view.getChild('lst_mission').scrollToView(0);
    GameEventManager.onMsg(API.ProtoFourWar_FourWarWgbyReq, this, this.update, []);
    showSeasonTime(this, this.view.getChild('text_time'));
  }

  /** Whether the page shows an achievement that asks for certain cities. */
  private get listsCities(): boolean {
    const row = this.shownData?.aryInfo[0];
    return !!row && !isMission(row) && CITY_LISTS.includes(row.type);
  }

  /** Shows the goals with their progress, the reward, and what the button does now. */
  private update(): void {
    if (!this.shownData) return;
    const { view } = this;
    const { aryInfo: rows } = this.shownData;
    const [firstRow] = rows;
    this.goals = this.listsCities ? cityGoalsOf(firstRow) : rows.map(goalOf);
    this.state = this.stateOf(rows);
    view.setPage('c_title', this.listsCities);
    view.setPage('c_state', this.state);
    const titleOfTab = isMission(firstRow) ? firstRow.tab : '';
    view.getChild('title').text = firstRow.name || titleOfTab;
    view.getChild('text_name').text = firstRow.desc;
    view.getChild('text_tips').text = scopeText(firstRow.scope);
    view.getChild('lod').url = firstRow.png ? ResConfig.getCrossAchieveBg(firstRow.png) : '';
    fillRewards(view.getChild('lst_rewards'), firstRow.rewards);
    view.getChild('lst_mission').numItems = this.goals.length;
    view.getChild('btn_add').showRedPoint(this.state === State.CLAIM);
  }

  private stateOf(rows: CrossPersonalData['aryInfo']): State {
    if (isClaimed(rows[0])) return State.CLAIMED;
    const areAllComplete = rows.every((row) => isComplete(progressOfRow(row)));
    if (areAllComplete) return State.CLAIM;
    // For a group of missions, the last one decides whether the button leads to a place.
    const { pl_id: place, pl_param: placeDetails } = rows[rows.length - 1];
    return place || placeDetails || this.listsCities ? State.GO : State.NOWHERE_TO_GO;
  }

  private drawGoal(index: number, row: UiOf<'ActivityCross/CrossPersonal.lst_mission_item'>): void {
    const { text, cur, tar } = this.goals[index];
    row.getChild('title').text = text;
    // Progress can fall after the claim, for example when the player breaks up the team that an achievement asked for.
    row.getChild('text_dec').text = progressText({ cur: this.state === State.CLAIMED ? tar : cur, tar });
  }

  private onClickButton(): void {
    if (!this.shownData) return;
    if (this.state === State.CLAIM) claim(this.shownData);
    else if (this.state === State.GO) this.goToNextGoal(this.shownData.aryInfo);
  }

  /** Leads the player to the next city that he has to take, or to the last mission of the group that is not complete. */
  private goToNextGoal(rows: CrossPersonalData['aryInfo']): void {
    const nextCity = this.listsCities ? this.goals.find(({ cur, tar }) => cur < tar)?.city : undefined;
    if (nextCity) {
      this.closeWindow();
      // If the player cannot reach the city yet, shows the last city that he can reach.
      showCity(WorldMapData.getCityIsOpen(nextCity) ? nextCity : WorldMapData.getMaxCityId());
      return;
    }
    const lastUnfinished = rows.findLast((row) => !isComplete(progressOfRow(row)));
    goToMission(lastUnfinished ?? rows[0], this);
  }
}

/** Claims the reward of an achievement, or of a whole group of missions. */
function claim({ type, aryInfo: [firstRow] }: CrossPersonalData): void {
  const id = isMission(firstRow) ? groupOf(firstRow.missionid) : firstRow.id;
  FourWarWgbyLogic.sendFourWarWgByGetRewardsReq(type, id);
}

/** The goal of a mission, or of an achievement without cities. Its progress is a single entry. */
function goalOf(row: Mission | Achievement): Goal {
  const [{ cur, tar }] = progressOfRow(row);
  return { text: row.tips || row.desc, cur, tar };
}

/** Goals of an achievement that asks for cities, one for each; cities still to be taken come first. */
function cityGoalsOf(row: Mission | Achievement): Goal[] {
  return progressOfRow(row)
    .map(({ key: city = 0, cur, tar }) => ({
      text: TemplateReader.getLanguageById2(TAKE_TEXT, cityName(city)),
      cur,
      tar,
      city,
    }))
    .sort((a, b) => Number(a.cur >= a.tar) - Number(b.cur >= b.tar) || a.city - b.city);
}
