import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { matrixFilter } from '../engine/Filters';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { REPEATED_STAGE_PAY } from './rules';
import { type CityRow, type StageRow, starTiers, type WMapCityClass } from './WMapCityClass';
import type { WMapCityHeroUIData } from './WMapCityHeroUIData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';

const { API } = Proto;
const ALL_STARS_WON_TEXT = 110268;
const SWEEP_INSTEAD_TEXT = 110267;
const PAYS_AGAIN_TEXT = 110271;
const BOXES = 3;
const ALL_STARS = 3;
const CARDS_IN_VIEW = 4;
/** Id of the last city whose stages show their power. In later cities, only developers can make the power visible. */
const POWER_SHOWN_UNTIL = 10;
/** Colour matrix that turns the heroes of later stages into dark silhouettes. */
const SILHOUETTE = [0, 0, 0, 0.4, 0, 0, 0, 0, 0.4, 0, 0, 0, 0, 0.4, 0, 0, 0, 0, 1, 0];

type Card = UiOf<'WolrdMap/WMapCityHeroUI.List_item'>;
type StarBox = UiOf<'WolrdMap/star_box'>;

/** Window with the campaign stages of one city. */
export class WMapCityHeroUI extends QF_Window<'WolrdMap/WMapCityHeroUI'> {
  private cityId = 0;
  private progress: WMapCityClass | undefined;
  private city: CityRow | undefined;
  private stages: StageRow[] = [];
  private CurrFBID = 0;
  private readonly boxes: StarBox[];
  private readonly portrait = { x: 0, y: 0 };

  constructor() {
    super('WolrdMap/WMapCityHeroUI');
    this.setMaskClick(false);
    const { view } = this;
    this.boxes = [
      view.getChild('com_star_rewards1'),
      view.getChild('com_star_rewards2'),
      view.getChild('com_star_rewards3'),
    ];
    for (const box of this.boxes) box.onClick(this, () => this.ShowBoxReview(box));
    const template = UiPackage.createComponent('WolrdMap/Com_hero')?.getChild('lod_hero');
    if (template) Object.assign(this.portrait, { x: template.x, y: template.y });
    view.getChild('lod_bg_name').url = ResConfig.getImg('img_bg_name3');
    view.getChild('btn_hero').onClick(this, this.ShowHeroFighting);
    view.getChild('btn_rewards').onClick(this, this.ShowRewards);
    view.getChild('btn_star_rewards').onClick(this, this.ShowStepRewards);
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.renderListItem);
  }

  override onDisplay(record: WMapCityHeroUIData): boolean {
    record.CityID ||= WorldMapData.getMaxCityId();
    this.cityId = record.CityID;
    this.progress = WorldMapData.WCityDataS.get(this.cityId);
    this.city = TemplateReader.getTemplateById(TemplateReader.CITY, this.cityId);
    const begun = !!this.progress?.commStar.length;
    if (!WorldMapData.JudgeCityJump(this.cityId) || (!begun && CharData.lv < (this.city?.openlv ?? 0)))
      return this.refuseToOpen();
    if (this.progress?.isMaxStar()) {
      if (this.hideHandlerId && (WorldMap.OpenCityIDX ?? 0) >= WorldMapData.getMaxCityPid()) this.showOpener();
      return this.refuseToOpen();
    }
    super.onDisplay(record);
    this.stages = this.progress?.FBTmArr ?? WorldMapData.getCityFBTM(this.cityId);
    this.setCityType();
    const current = WorldMapData.getCityHeroIdx(this.cityId);
    this.view.getChild('List').scrollToView(current >= CARDS_IN_VIEW ? current - 3 : 0, current >= CARDS_IN_VIEW, true);
    GameEventManager.on(GameEventType.HERO_UPDATA, this, this.setCityType);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStarRewardReq, this, this.setCityType);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStepRewardReq, this, this.setCityType);
    return true;
  }

  private refuseToOpen(): false {
    this.hideHandlerId = 0;
    return false;
  }

  /** Called when the city has nothing left to win. Opens the overview from which the player came. */
  private showOpener(): void {
    const { PanelManage } = ManageBasis;
    const record =
      PanelManage.getPanelById(this.hideHandlerId)?.panelData ?? PanelManage.getPanelUIParam(this.hideHandlerId);
    if (record) record.isPanelBack = true;
    PanelManage.showPanel(this.hideHandlerId, record);
  }

  setCityType(): void {
    const { view } = this;
    const gate = FunctionManage.inst;
    view.getChild('text_star').text = TemplateReader.getLanguageById(Text.TIMES, [this.progress?.commStarAll ?? 0]);
    const canFightAgain = this.progress?.commStar.some((stars) => stars < ALL_STARS);
    const { percent, times } = REPEATED_STAGE_PAY;
    view.getChild('text_again').text = canFightAgain
      ? TemplateReader.getLanguageById2(PAYS_AGAIN_TEXT, percent, times)
      : '';
    const list = view.getChild('List');
    list.numItems = this.stages.length;
    view.setPage('c_userlv', gate.IsOpen(FunctionManageIdx.MAP_STAR));
    view.getChild('btn_star_rewards').showRedPoint(WorldMapData.IsRewardsRedPoint());
    const current = WorldMapData.getCityHeroIdx(this.cityId);
    view.getChild('text_name').text = (this.stages[current] ?? this.city)?.name ?? '';
    view.setPage('cState', !gate.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING) ? 0 : this.progress?.passValid ? 2 : 1);
    // The button is grey but not disabled: a tap shows a message that the player must win the city's stages before he
    // can fight its hero.
    view.getChild('btn_hero').grayed = !this.progress;
    this.showBoxes();
  }

  private showBoxes(): void {
    const tiers = starTiers(this.city);
    const stars = this.progress?.commStarAll ?? 0;
    this.view.setPage('c_box', Math.max(0, tiers.length - 1));
    this.view.getChild('com_star_rewards3').visible = tiers.length > 0;
    tiers.forEach((tier, i) => {
      const box = this.boxes[BOXES - tiers.length + i];
      if (!box) return;
      const reached = !!this.progress && stars >= tier.stars;
      box.setPage('cState', !reached ? 0 : this.progress!.starRewards[i] === '1' ? 2 : 1);
      ComSlot.setComSlot(box.getChild('com_slot'), tier.reward.split(',')[0]).setOnClick(false);
      box.getChild('title').text = String(tier.stars);
      box.data = i;
    });
    const bar = this.view.getChild('bar_star');
    bar.max = 100;
    bar.value =
      this.progress && tiers.length
        ? barValue(
            tiers.map((tier) => tier.stars),
            stars,
          )
        : 0;
  }

  private renderListItem(index: number, card: Card): void {
    const stage = this.stages[index];
    const current = WorldMapData.getCityHeroIdx(this.cityId);
    const power = stage.power_show;
    card.getChild('id').text = String(index + 1);
    const shown = this.cityId <= POWER_SHOWN_UNTIL || ManageBasis.classes.DebugMsg?.getWmapPowerShow() === false;
    const powerText = card.getChild('text_power');
    powerText.text = ComFunConfig.frameValue2(power);
    powerText.color = power > CharData.TotalPower ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_Yellow;
    powerText.visible = card.getChild('text_powerTitle').visible = shown;
    card.getChild('guide').visible = !SysGameConfig.GUIDE_ONGOING && index === current;
    card.setPage('c_line', index === this.stages.length - 1);
    card.setPage('Show', index < current ? 0 : index === current ? 1 : 2);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, stage.Img);
    const portrait = card.getChild('com_hero').getChild('lod_hero');
    const [dx = 0, dy = 0] = ((hero as { deviation?: string } | undefined)?.deviation ?? '')
      .split(',')
      .map((value) => Number(value) || 0);
    portrait.icon = hero ? ResConfig.getHeroHalfUrl(hero.id) : '';
    portrait.setXY(this.portrait.x + dx, this.portrait.y + dy);
    portrait.filters = index > current ? [matrixFilter(SILHOUETTE)] : null;
    portrait.alpha = index > current ? 0.65 : 1;
    if (index < current) card.getChild('com_star').setPage('c_star', this.progress?.commStar[index] ?? 0);
    card.offAll(this);
    card.onClick(this, this.selectHero, [index]);
  }

  selectHero(index: number): void {
    const current = WorldMapData.getCityHeroIdx(this.cityId);
    if (index < current && (this.progress?.commStar[index] ?? 0) >= ALL_STARS) {
      const canSweep = this.progress?.passValid && FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
      prompt(canSweep ? SWEEP_INSTEAD_TEXT : ALL_STARS_WON_TEXT);
      return;
    }
    if (index > current) {
      prompt(Text.STAGES_BEFORE_FIRST);
      return;
    }
    const stage = this.stages[index];
    this.CurrFBID = stage.id;
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_ZX,
      aryHero: heroCandidates(),
      nEnemyPower: stage.power_show,
      hCallback: Callback.of(this, this.createTeamCallbac, [], false),
    });
  }

  createTeamCallbac(): void {
    ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_ZX, this.CurrFBID);
  }

  ShowHeroFighting(): void {
    if (FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.WMAP_HEROFIGHTING))
      openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId: this.cityId });
  }

  ShowRewards(): void {
    openPanel(PanelManageIdx.MAP_CITY_REWARDS, { tab: this.cityId });
  }

  ShowStepRewards(): void {
    ManageBasis.PanelManage.showPanel(PanelManageIdx.MAP_CITY_STEP_REWARDS);
  }

  /** Claims a star box, or shows its contents if it cannot be claimed yet. */
  ShowBoxReview(box: StarBox): void {
    const index = Number(box.data ?? 0);
    if (this.progress?.StarIsRewards(index)) WorldMapLogic.sendInstanceGetStarReward(this.cityId, index);
    else
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
        reward: starTiers(this.city)[index]?.reward ?? '',
        BoxCom: box,
        ArrowState: 2,
      });
  }

  /** List item of the stage to play next; the tutorial points at it. */
  getCurHeroListItem(): UiComponent | null {
    return (
      (this.view.getChild('List').children as UiComponent[]).find(
        (card) => card.findController('Show')?.selectedIndex === 1,
      ) ?? null
    );
  }

  override onHide(): void {
    super.onHide();
    WorldMap.CurrSelectCityID = -1;
  }
}

/**
 * Filling of the star bar in percent. Each box has an equal share of the bar, which fills up between the stars of the
 * previous box and its own.
 */
export function barValue(tiers: readonly number[], stars: number): number {
  const next = tiers.findIndex((needed) => stars < needed);
  if (next < 0) return 100;
  const before = tiers[next - 1] ?? 0;
  return (100 / tiers.length) * (next + (stars - before) / (tiers[next] - before));
}
