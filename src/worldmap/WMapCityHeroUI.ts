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
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { REPEATED_STAGE_PAY } from './rules';
import { type CityRow, type StageRow, type StarTier, starTiers, type WMapCityClass } from './WMapCityClass';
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
/** Number of won stages that stay visible to the left of the next one. */
const CARDS_BEFORE_NEXT = 3;
/** Id of the last city whose stages show their power. In later cities, only developers can make the power visible. */
const POWER_SHOWN_UNTIL = 10;
/** Colour matrix that turns the heroes of later stages into dark silhouettes. */
const SILHOUETTE = [0, 0, 0, 0.4, 0, 0, 0, 0, 0.4, 0, 0, 0, 0, 0.4, 0, 0, 0, 0, 1, 0];

/** Pages of the controller `cState`, which shows the button to the city's hero. */
enum HeroButton {
  NONE,
  BEFORE_CLEARING,
  CLEARED,
}

/** Pages of the controller `Show` of a stage. */
enum Stage {
  WON,
  NEXT,
  LOCKED,
}

/** Pages of the controller `cState` of a reward box for stars. */
enum Box {
  CLOSED,
  CLAIMABLE,
  CLAIMED,
}

const SILHOUETTE_ALPHA = 0.65;

type Card = UiOf<'WolrdMap/WMapCityHeroUI.List_item'>;
type StarBox = UiOf<'WolrdMap/star_box'>;

/**
 * Window with the stages of a city in the campaign. The player wins them one after another, each with up to three stars. The
 * stars of all stages together open the city's reward boxes. A tap on a stage lets the player choose a team (`selectHero`),
 * and then the battle begins (`createTeamCallbac`).
 */
export class WMapCityHeroUI extends QF_Window<'WolrdMap/WMapCityHeroUI'> {
  private cityId = 0;
  private progress: WMapCityClass | undefined;
  private city: CityRow | undefined;
  private stages: StageRow[] = [];
  /** Id of the stage for which the player chooses a team. */
  private CurrFBID = 0;
  private readonly boxes: StarBox[];
  /** Position of the portraits in their cards. */
  private readonly portraitPosition = { x: 0, y: 0 };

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
    if (template) Object.assign(this.portraitPosition, { x: template.x, y: template.y });
    view.getChild('lod_bg_name').url = ResConfig.getImg('img_bg_name3');
    view.getChild('btn_hero').onClick(this, this.ShowHeroFighting);
    view.getChild('btn_rewards').onClick(this, this.ShowRewards);
    view.getChild('btn_star_rewards').onClick(this, this.ShowStepRewards);
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.renderListItem);
  }

  /** Opens only for a city that the player can enter and where he can still win stars. */
  override onDisplay(record: WMapCityHeroUIData): boolean {
    record.CityID ||= WorldMapData.getMaxCityId();
    this.cityId = record.CityID;
    this.progress = WorldMapData.WCityDataS.get(this.cityId);
    this.city = TemplateReader.getTemplateById(TemplateReader.CITY, this.cityId);
    if (!this.canEnter()) return this.refuseToOpen();
    const hasWonEverything = this.progress?.isMaxStar();
    if (hasWonEverything) {
      this.returnToOpener();
      return this.refuseToOpen();
    }
    super.onDisplay(record);
    this.stages = this.progress?.FBTmArr ?? WorldMapData.getCityFBTM(this.cityId);
    this.setCityType();

    // Scrolls to the next stage that the player can fight.
    const nextStage = WorldMapData.getCityHeroIdx(this.cityId);
    const isOutOfView = nextStage >= CARDS_IN_VIEW;
    const firstVisible = isOutOfView ? nextStage - CARDS_BEFORE_NEXT : 0;
    this.view.getChild('List').scrollToView(firstVisible, isOutOfView, true);

    GameEventManager.on(GameEventType.HERO_UPDATA, this, this.setCityType);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStarRewardReq, this, this.setCityType);
    GameEventManager.onMsg(API.ProtoInstance_InstanceGetStepRewardReq, this, this.setCityType);
    return true;
  }

  private refuseToOpen(): false {
    this.hideHandlerId = 0;
    return false;
  }

  /** Called when the city has nothing left to win. Opens the overview again, if the player came from there. */
  private returnToOpener(): void {
    const { hideHandlerId: openerId } = this;
    // The map opens the next city only while no window covers it, so the overview stays closed.
    if (!openerId || WorldMap.hasCityToOpen) return;
    const { PanelManage } = ManageBasis;
    const previousData = PanelManage.getPanelById(openerId)?.panelData ?? PanelManage.getPanelUIParam(openerId);
    if (previousData) previousData.isPanelBack = true;
    PanelManage.showPanel(openerId, previousData);
  }

  /** Whether the player has come to the city in the campaign. His level counts only for the first stage. */
  private canEnter(): boolean {
    const isBegun = !!this.progress?.commStar.length;
    const isLevelTooLow = !isBegun && CharData.lv < (this.city?.openlv ?? 0);
    return WorldMapData.JudgeCityJump(this.cityId) && !isLevelTooLow;
  }

  /** Shows the player's progress in the city, and the buttons to its rewards and its hero. */
  setCityType(): void {
    const { view, progress } = this;
    view.getChild('text_star').text = TemplateReader.getLanguageById(Text.TIMES, [progress?.commStarAll ?? 0]);
    view.getChild('text_again').text = this.noteAboutRepeating;
    view.getChild('List').numItems = this.stages.length;
    const nextStage = this.stages[WorldMapData.getCityHeroIdx(this.cityId)];
    // After the last stage, the name of the city is shown.
    view.getChild('text_name').text = (nextStage ?? this.city)?.name ?? '';
    const showsRewardsButton = FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_STAR);
    view.setPage('c_userlv', showsRewardsButton);
    view.getChild('btn_star_rewards').showRedPoint(WorldMapData.IsRewardsRedPoint());
    this.showHeroButton();
    this.showBoxes();
  }

  /** Says what a won stage pays if it is fought again. Stages can be repeated until all of their stars are won. */
  private get noteAboutRepeating(): string {
    const canFightAgain = this.progress?.commStar.some((stars) => stars < ALL_STARS);
    const { percent, times } = REPEATED_STAGE_PAY;
    return canFightAgain ? TemplateReader.getLanguageById2(PAYS_AGAIN_TEXT, percent, times) : '';
  }

  /** The button leads to the fights against the city's hero, for which the player must have cleared the city. */
  private showHeroButton(): void {
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    const unlockedPage = this.progress?.passValid ? HeroButton.CLEARED : HeroButton.BEFORE_CLEARING;
    this.view.setPage('cState', isUnlocked ? unlockedPage : HeroButton.NONE);
    // The button is not disabled, because a tap shows a message that the player must win the city's stages first.
    this.view.getChild('btn_hero').grayed = !this.progress;
  }

  /** Shows the reward boxes for stars along the star bar. */
  private showBoxes(): void {
    const { view } = this;
    const tiers = starTiers(this.city);
    // A city with fewer boxes uses only the last places, because the star bar ends at the last one. Each page shows one box
    // more than the page before. No page hides the last box.
    view.setPage('c_box', Math.max(0, tiers.length - 1));
    this.boxes[BOXES - 1].visible = tiers.length > 0;
    const firstPlace = BOXES - tiers.length;
    tiers.forEach((tier, index) => this.drawBox(this.boxes[firstPlace + index], tier, index));
    const bar = view.getChild('bar_star');
    const neededStars = tiers.map(({ stars }) => stars);
    bar.max = 100;
    bar.value = this.progress && tiers.length ? barValue(neededStars, this.progress.commStarAll) : 0;
  }

  /** Draws a reward box as its first item, with the stars that open it. */
  private drawBox(box: StarBox | undefined, tier: StarTier, index: number): void {
    if (!box) return;
    box.setPage('cState', this.boxState(index, tier));
    const [firstReward] = tier.reward.split(',');
    ComSlot.setComSlot(box.getChild('com_slot'), firstReward).setOnClick(false);
    box.getChild('title').text = String(tier.stars);
    box.data = index;
  }

  private boxState(index: number, { stars: neededStars }: StarTier): Box {
    const { progress } = this;
    if (!progress || progress.commStarAll < neededStars) return Box.CLOSED;
    return progress.isClaimed(index) ? Box.CLAIMED : Box.CLAIMABLE;
  }

  /** Draws a stage with its power and the hero who leads the enemies. */
  private renderListItem(index: number, card: Card): void {
    const stage = this.stages[index];
    const nextStage = WorldMapData.getCityHeroIdx(this.cityId);
    const state = stageState(index, nextStage);
    card.getChild('id').text = String(index + 1);
    this.showPower(stage, card);
    // An animation marks the next stage.
    card.getChild('guide').visible = !SysGameConfig.GUIDE_ONGOING && state === Stage.NEXT;
    const isLast = index === this.stages.length - 1;
    card.setPage('c_line', isLast);
    card.setPage('Show', state);
    this.showPortrait(stage, card, state === Stage.LOCKED);
    if (state === Stage.WON) card.getChild('com_star').setPage('c_star', this.progress?.commStar[index] ?? 0);
    card.offAll(this);
    card.onClick(this, this.selectHero, [index]);
  }

  /** Shows the power of a stage's enemies, in red if it is higher than the player's. */
  private showPower({ power_show: power }: StageRow, card: Card): void {
    const isShown = this.cityId <= POWER_SHOWN_UNTIL || ManageBasis.classes.DebugMsg?.getWmapPowerShow() === false;
    const text = card.getChild('text_power');
    text.text = ComFunConfig.frameValue2(power);
    text.color = power > CharData.TotalPower ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_Yellow;
    text.visible = card.getChild('text_powerTitle').visible = isShown;
  }

  /** Shows the hero who leads the enemies of a stage. In a locked stage, only his silhouette is visible. */
  private showPortrait(stage: StageRow, card: Card, isLocked: boolean): void {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, stage.Img);
    // `deviation` is "x,y", by which the portrait is moved in its frame.
    const [dx = 0, dy = 0] = ((hero as { deviation?: string } | undefined)?.deviation ?? '')
      .split(',')
      .map((value) => Number(value) || 0);
    const portrait = card.getChild('com_hero').getChild('lod_hero');
    portrait.icon = hero ? ResConfig.getHeroHalfUrl(hero.id) : '';
    portrait.setXY(this.portraitPosition.x + dx, this.portraitPosition.y + dy);
    portrait.filters = isLocked ? [matrixFilter(SILHOUETTE)] : null;
    portrait.alpha = isLocked ? SILHOUETTE_ALPHA : 1;
  }

  /** Called for a tap on a stage. The player chooses a team for it, unless there is nothing left to win. */
  selectHero(index: number): void {
    const nextStage = WorldMapData.getCityHeroIdx(this.cityId);
    const hasAllStars = index < nextStage && (this.progress?.commStar[index] ?? 0) >= ALL_STARS;
    if (hasAllStars) {
      const canSweep = this.progress?.passValid && FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
      prompt(canSweep ? SWEEP_INSTEAD_TEXT : ALL_STARS_WON_TEXT);
      return;
    }
    if (index > nextStage) {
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
        ArrowState: BubblePosition.ABOVE,
      });
  }

  /** List item of the stage to play next; the tutorial points at it. */
  getCurHeroListItem(): UiComponent | null {
    return (
      (this.view.getChild('List').children as UiComponent[]).find(
        (card) => card.findController('Show')?.selectedIndex === Stage.NEXT,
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
export function barValue(neededStars: readonly number[], stars: number): number {
  const nextBox = neededStars.findIndex((needed) => stars < needed);
  if (nextBox < 0) return 100;
  const starsOfPrevious = neededStars[nextBox - 1] ?? 0;
  const wayToNext = (stars - starsOfPrevious) / (neededStars[nextBox] - starsOfPrevious);
  return (100 / neededStars.length) * (nextBox + wayToNext);
}

/** State of the stage number `index` of a city. Stages are won one after the other. */
function stageState(index: number, nextStage: number): Stage {
  if (index < nextStage) return Stage.WON;
  return index === nextStage ? Stage.NEXT : Stage.LOCKED;
}
