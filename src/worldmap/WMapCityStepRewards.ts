import { BattleConfig } from '../battle/sim/BattleConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { RunningGround } from '../ui/widgets/RunningGround';
import { type CityRow } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic, ALL_STAR_BOXES } from './WorldMapLogic';
import { drawCity, hasClaimableBox } from './cityRewardRow';
import { goToStages } from './goToStages';

const { API } = Proto;
const BONUS_SAMPLE_SETTING = 802055;
const BONUS_CLOSED_TEXT = 1106146;
const HELP_TEXT = 9900243;
const STEP_CITY_TEXT = 110273;
const CITIES_LEFT_TEXT = 110272;
/** Pages of the controller `c_cityreward`: what the player can do for the next milestone (reward for clearing cities). */
enum Milestone {
  CITIES_LEFT,
  CLAIMABLE,
  ALL_CLAIMED,
}

/**
 * Window with all rewards of the campaign. A milestone is a reward for all cities up to a certain one. Each city also has
 * boxes that open with the stars that the player has won in its stages. The bonus is paid regularly by all cities.
 *
 * `UpData` draws the milestone and the cities after the opening and after each claimed reward. The button beside a city
 * claims its boxes, or leads to its stages (`RewardsAndJump`).
 */
export class WMapCityStepRewards extends QF_Dialog<'WolrdMap/Com_Rewards_Item'> {
  /** The next city of the campaign; the last city if all are cleared. Set by `UpData`. */
  private MaxCityId = 0;
  /** Rewards of the next milestone: "type:item:count". */
  private milestoneRewards: string[] = [];
  private readonly ground: RunningGround;
  /** The player's hero, who runs through a landscape. */
  private readonly figure = new GameAniBase();

  constructor() {
    super('WolrdMap/Com_Rewards_Item', { withBg: true });
    const { view } = this;
    this.ground = new RunningGround(this, view, ResConfig.getBg('bg_roma'));
    const place = view.getChild('lod_Hero');
    this.figure.position.set(place.width / 2, place.height);
    place.node.addChild(this.figure);
    view.getChild('btn_rewards').onClick(this, this.getStepRewards);
    view.getChild('btn_get').onClick(this, this.showBonus);

    // The rewards of the next milestone.
    const milestoneList = view.getChild('lst_rewad');
    milestoneList.setVirtual();
    milestoneList.setRenderer(this, (index: number, slot: UiComponent) =>
      ComSlot.setComSlot(slot, this.milestoneRewards[index]),
    );
    // Examples of what the bonus contains.
    const sample = splitList(TemplateReader.getGameConfig(BONUS_SAMPLE_SETTING));
    view
      .getChild('lst_rewad_show')
      .setRenderer(this, (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, sample[index]));
    view.getChild('lst_rewad_show').numItems = sample.length;
    // The cities with their boxes.
    const cities = view.getChild('lst_star');
    cities.setVirtual();
    cities.setRenderer(this, this.onCityRenderer);
    this.resize();
  }

  /** Opens at the first city with a reward that can be claimed. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.UpData();
    this.scrollToReward();
    this.markBonus();
    timer.frameLoop(1, this, () => this.ground.move());
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.markBonus);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStepRewardReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStarRewardReq, this, () => {
      this.UpData();
      this.scrollToReward();
    });
    this.figure.resume();
    return true;
  }

  /** Shows the next milestone, and the cities with their boxes. */
  UpData(): void {
    const { view } = this;
    const milestone = nextMilestone();
    const lastCleared = WorldMapData.getMaxCityClearanceId();
    if (milestone) {
      view.setPage('c_cityreward', lastCleared >= milestone.id ? Milestone.CLAIMABLE : Milestone.CITIES_LEFT);
      view.getChild('text_title').text = TemplateReader.getLanguageById2(STEP_CITY_TEXT, milestone.name);
      view.getChild('text_city').text = TemplateReader.getLanguageById2(CITIES_LEFT_TEXT, milestone.id - lastCleared);
    } else view.setPage('c_cityreward', Milestone.ALL_CLAIMED);
    this.milestoneRewards = splitList(milestone?.Mutirewards);
    view.getChild('lst_rewad').numItems = this.milestoneRewards.length;

    this.MaxCityId = WorldMapData.getMaxCityId();
    // The list ends with the city after the next one, which is locked.
    view.getChild('lst_star').numItems = Math.min(SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER, this.MaxCityId + 1);
    this.figure.setData(CharData.getHeadId, BattleConfig.DIR_RIGHT, BattleConfig.UNIT_BEHAVIOR_RUN);
  }

  /** Scrolls the list to the first city with boxes that can be claimed, otherwise to the next city of the campaign. */
  private scrollToReward(): void {
    const claimableCities = [...WorldMapData.WCityDataS.values()].filter(hasClaimableBox).map((city) => city.Id);
    const cityToShow = claimableCities.length ? Math.min(...claimableCities) : this.MaxCityId;
    const cities = this.view.getChild('lst_star');
    cities.selectedIndex = cityToShow - 1;
    cities.scrollToView(cityToShow - 1);
  }

  /** Draws a city with its reward boxes. The button claims them, or leads to the stages of the city. */
  private onCityRenderer(index: number, row: UiOf<'WolrdMap/Com_Rewards_Item.lst_star_item'>): void {
    const cityId = index + 1;
    const button = row.getChild('btn_rewards');
    button.offAll(this);
    button.onClick(this, this.RewardsAndJump, [cityId]);
    drawCity(this, row, cityId, this.MaxCityId);
  }

  /** Claims all reward boxes for which the city has enough stars. If there are none, the player goes to its stages. */
  RewardsAndJump(cityId: number): void {
    const progress = WorldMapData.WCityDataS.get(cityId);
    if (hasClaimableBox(progress)) {
      WorldMapLogic.sendInstanceGetStarReward(cityId, ALL_STAR_BOXES);
      return;
    }
    const canEnterCity = WorldMapData.JudgeCityJump(cityId);
    const hasStarsToWin = !progress?.isMaxStar();
    if (canEnterCity && hasStarsToWin) goToStages(cityId, this);
  }

  /** Claims the next milestone (reward for clearing cities). */
  private getStepRewards(): void {
    const milestone = nextMilestone();
    const isReached = !!milestone && milestone.id <= WorldMapData.getMaxCityClearanceId();
    if (isReached) WorldMapLogic.sendInstanceGetStepReward(milestone.id);
  }

  /** Opens the window with the bonus that cities pay regularly. */
  private showBonus(): void {
    if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.CITY_BONUS)) return;
    if (WorldMapData.isBonusReached()) openPanel(PanelManageIdx.MAP_CITY_BONUS);
    else prompt(BONUS_CLOSED_TEXT);
  }

  private markBonus(): void {
    const button = this.view.getChild('btn_get');
    button.grayed = !WorldMapData.isBonusOpen();
    button.setPage('c_ani', WorldMapData.isBonusWaiting());
  }

  override onClickHelp(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById2(HELP_TEXT),
      button: this.m_btnHelp,
    });
  }

  override resize(): void {
    super.resize();
    this.ground?.resize();
  }

  override onHide(): void {
    super.onHide();
    this.figure.pause();
  }
}

/** First city with a milestone reward that is not claimed yet. */
function nextMilestone(): CityRow | undefined {
  return TemplateReader.getTemplateArray(TemplateReader.CITY)
    .filter((row) => row.Mutirewards && !WorldMapData.WCityDataS.get(row.id)?.stepReward)
    .sort((a, b) => a.id - b.id)[0];
}
