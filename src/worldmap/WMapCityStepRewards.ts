import { BattleConfig } from '../battle/sim/BattleConfig';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { RunningGround } from '../ui/widgets/RunningGround';
import { type CityRow, type StarTier, starTiers } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';

const { API } = Proto;
const BONUS_SAMPLE_SETTING = 802055;
const BONUS_CLOSED_TEXT = 1106146;
const HELP_TEXT = 9900243;
const STEP_CITY_TEXT = 110273;
const CITIES_LEFT_TEXT = 110272;
const CITY_TEXT = 110336;
const TIER_TEXT = 110269;
const TIER_STARS_TEXT = 110274;
const CLEAR_FIRST_TEXT = 110270;

type Row = UiOf<'WolrdMap/Com_Rewards_Item.lst_star_item'>;
type TierSlot = UiOf<'WolrdMap/Com_Rewards_Item.lst_star_item.lst_rewards_item'>;

/** Window with all rewards of the campaign: milestones, stars of each city, and the cities' bonus. */
export class WMapCityStepRewards extends QF_Dialog<'WolrdMap/Com_Rewards_Item'> {
  private MaxCityId = 0;
  private steps: string[] = [];
  private readonly ground: RunningGround;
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
    const steps = view.getChild('lst_rewad');
    steps.setVirtual();
    steps.setRenderer(this, (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, this.steps[index]));
    const sample = splitList(TemplateReader.getGameConfig(BONUS_SAMPLE_SETTING));
    view
      .getChild('lst_rewad_show')
      .setRenderer(this, (index: number, slot: UiComponent) => ComSlot.setComSlot(slot, sample[index]));
    view.getChild('lst_rewad_show').numItems = sample.length;
    const cities = view.getChild('lst_star');
    cities.setVirtual();
    cities.setRenderer(this, this.onCityRenderer);
    this.resize();
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.UpData(true);
    this.markBonus();
    timer.frameLoop(1, this, () => this.ground.move());
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.markBonus);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStarRewardReq, this, () => this.UpData(true));
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStepRewardReq, this, () => this.UpData(false));
    this.figure.resume();
    return true;
  }

  UpData(select: boolean): void {
    const { view } = this;
    this.MaxCityId = WorldMapData.getMaxCityId();
    view.getChild('lst_star').numItems = Math.min(SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER, this.MaxCityId + 1);
    const next = nextStep();
    const cleared = WorldMapData.getMaxCityClearanceId();
    view.setPage('c_cityreward', !next ? 2 : cleared >= next.id ? 1 : 0);
    if (next) {
      view.getChild('text_title').text = TemplateReader.getLanguageById2(STEP_CITY_TEXT, next.name);
      view.getChild('text_city').text = TemplateReader.getLanguageById2(CITIES_LEFT_TEXT, next.id - cleared);
    }
    this.steps = splitList(next?.Mutirewards);
    view.getChild('lst_rewad').numItems = this.steps.length;
    this.figure.setData(CharData.getHeadId, BattleConfig.DIR_RIGHT, BattleConfig.UNIT_BEHAVIOR_RUN);
    if (!select) return;
    const claimable = [...WorldMapData.WCityDataS.values()]
      .filter((city) => city.StarIsAllRewards() >= 0)
      .map((city) => city.Id);
    const place = (claimable.length ? Math.min(...claimable) : this.MaxCityId) - 1;
    view.getChild('lst_star').selectedIndex = place;
    view.getChild('lst_star').scrollToView(place);
  }

  private onCityRenderer(index: number, row: Row): void {
    const id = index + 1;
    const progress = WorldMapData.WCityDataS.get(id);
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, id);
    const tiers = starTiers(city);
    row.getChild('text_city').text = TemplateReader.getLanguageById2(CITY_TEXT, id, city?.name);
    const button = row.getChild('btn_rewards');
    button.offAll(this);
    button.onClick(this, this.RewardsAndJump, [id]);
    let state = 3;
    if (id <= this.MaxCityId) {
      state = (progress?.StarIsAllRewards() ?? -1) >= 0 ? 0 : progress?.isMaxStar() ? 1 : 2;
      const next = tiers.find((_, place) => progress?.starRewards[place] !== '1') ?? tiers.at(-1);
      row.getChild('text_title').text = TemplateReader.getLanguageById2(TIER_TEXT, next?.stars ?? 0);
      row.getChild('text_star').text = ComFunConfig.frameColorCurrAndNeed(progress?.commStarAll ?? 0, next?.stars ?? 0);
      const list = row.getChild('lst_rewards');
      list.setRenderer(this, (place: number, slot: TierSlot) =>
        this.onCityStarRewadRenderer(tiers[place], progress?.starRewards[place] === '1', slot),
      );
      list.numItems = tiers.length;
    } else {
      row.getChild('text_tips').text = TemplateReader.getLanguageById2(CLEAR_FIRST_TEXT, cityName(id - 1));
    }
    row.setPage('c_city', state);
    button.setPage('c_ani', state === 0);
  }

  private onCityStarRewadRenderer(tier: StarTier, taken: boolean, slot: TierSlot): void {
    const first = slot.getChild('com_slot');
    ComSlot.setComSlot(first, tier.reward.split(',')[0]).setOnClick(false);
    first.offAll(this);
    first.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward: tier.reward, BoxCom: first, ArrowState: 2 }),
    );
    slot.getChild('text_star').text = TemplateReader.getLanguageById2(TIER_STARS_TEXT, tier.stars);
    slot.setPage('c_star', 1);
    slot.setPage('cState', taken ? 2 : 0);
  }

  /** Claims all reward boxes for which the city has enough stars. If there are none, opens the city. */
  RewardsAndJump(cityId: number): void {
    const progress = WorldMapData.WCityDataS.get(cityId);
    if ((progress?.StarIsAllRewards() ?? -1) >= 0) {
      WorldMapLogic.sendInstanceGetStarReward(cityId, -1);
      return;
    }
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city || !WorldMapData.JudgeCityJump(cityId) || progress?.isMaxStar()) return;
    if (!progress?.commStar.length && CharData.lv < city.openlv) {
      prompt(Text.LEVEL_UNLOCKS_CITY, city.openlv, city.name);
      return;
    }
    this.closeInterface();
    const { SceneManage } = ManageBasis;
    if (SceneManage.CurrSceneID === SceneType.WMAP) showStages(cityId);
    else
      SceneManage.changeScene(
        SceneType.WMAP,
        false,
        Callback.of(null, () => showStages(cityId)),
      );
  }

  private getStepRewards(): void {
    const next = nextStep();
    if (next && next.id <= WorldMapData.getMaxCityClearanceId()) WorldMapLogic.sendInstanceGetStepReward(next.id);
  }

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
function nextStep(): CityRow | undefined {
  return TemplateReader.getTemplateArray(TemplateReader.CITY)
    .filter((row) => row.Mutirewards && !WorldMapData.WCityDataS.get(row.id)?.stepReward)
    .sort((a, b) => a.id - b.id)[0];
}

/** Opens the window with the campaign stages of a city. When the player closes it, this overview opens again. */
function showStages(cityId: number): void {
  openPanel(
    PanelManageIdx.MAP_CITYHEROUI,
    { CityID: cityId },
    Callback.of(null, (panel: { hideHandlerId: number } | null, shown: boolean) => {
      if (!panel || !shown) return;
      guideDone();
      panel.hideHandlerId = PanelManageIdx.MAP_CITY_STEP_REWARDS;
    }),
  );
}
