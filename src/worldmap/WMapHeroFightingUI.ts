import { explain } from '../core/explain';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { SoulUse } from '../hero/heroes/SoulUse';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { placeOfStage } from './rules';
import type { WMapCityClass } from './WMapCityClass';
import type { WMapHeroFightingUIData } from './WMapHeroFightingUIData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';
import { HeroVisits } from './HeroVisits';

const { API } = Proto;
const TITLE_TEXT = 503004;
const HELP_TEXT = 9900141;
/** Value of `type` with which the window of heroes and troops shows heroes. */
const HEROES = 0;
/** Tabs of the hero's own page, where the player raises the hero's unions or his star. */
const UNION_TAB = 8;
const STAR_TAB = 4;
const SLOTS = ['item0', 'item1', 'item2', 'item3'] as const;
/** Number of won stages that stay visible above the next one. */
const CARDS_BEFORE_NEXT = 2;

type Card = UiOf<'WolrdMap/WMapHeroFightingUI.List_item'>;
type HeroStage = RowOf<typeof TemplateReader.FBCITYHERO>;

/**
 * Window of a city's hero: stages to fight or to sweep (repeat without a battle), and visits that bring his souls
 * (`HeroVisits`). The player must win the stages one after another. `CityinfoUpData` draws the window, after the opening and
 * after each battle.
 */
export class WMapHeroFightingUI extends QF_Dialog<'WolrdMap/WMapHeroFightingUI'> {
  record: WMapHeroFightingUIData | null = null;
  stages: HeroStage[] = [];
  /** Index of the stage to fight next; the stages before it are won. */
  private nextStage = 0;
  /** Index of the stage whose button shines; -1 if the player opened the window for a certain item or stage. */
  private SeleteFBIdx = -1;
  /** Id of the stage for which the player chooses a team. */
  private chosenStage = 0;
  /** True until the list has scrolled after the window was opened. */
  private scrollsToStage = false;
  readonly visits = new HeroVisits(this, this.view);

  constructor() {
    super('WolrdMap/WMapHeroFightingUI');
    const { view } = this;
    // `btn_left` is the arrow on the right side, which leads to the next city.
    view.getChild('btn_left').onClick(this, this.MoveSwitchCity, [1]);
    view.getChild('btn_right').onClick(this, this.MoveSwitchCity, [-1]);
    view.getChild('btn_JumpHeroUI').onClick(this, this.JumpHeroUI);
    view.getChild('btn_herofragment').onClick(this, this.getHeroFragment);
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.renderCard);
  }

  get progress(): WMapCityClass | undefined {
    return WorldMapData.WCityDataS.get(this.record?.cityId ?? 0);
  }

  get city(): RowOf<typeof TemplateReader.CITY> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.CITY, this.record?.cityId ?? 0);
  }

  get hero(): RowOf<typeof TemplateReader.HERO> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.HERO, this.city?.heroId ?? 0);
  }

  /** Opens only for a city of the campaign to which the player has come. */
  override onDisplay(record: WMapHeroFightingUIData | null): boolean {
    if (!record || record.cityId < 1 || record.cityId > SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER) return false;
    const isReached = WorldMapData.WCityDataS.has(record.cityId);
    if (!isReached) {
      prompt(Text.CLEAR_STAGE_FIRST, cityName(record.cityId));
      return false;
    }
    super.onDisplay(record);
    this.scrollsToStage = !record.isBack();
    this.record = record;
    this.CityinfoUpData();
    this.visits.begin();
    // Battles, purchases and sweeps can change everything.
    GameEventManager.on(GameEventType.WPRLDMAP_HERO_FIGHTING, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerRechargeReq, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoInstance_InstanceMopupInstReq, this, this.CityinfoUpData);
    GameEventManager.event(GameEventType.WPRLDMAP_HERO_FIGHTING_SHOW);
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('List').refreshVirtualList();
    this.visits.ShowVisitInfo();
  }

  /** Shows the hero of the city with his stages. Also called after a battle or a sweep, and for the next city. */
  CityinfoUpData(): void {
    const { record, progress } = this;
    if (!record || !progress) {
      this.closeInterface();
      return;
    }
    // The button of the next stage shines, unless the player has come for another goal.
    const lastWonStage = progress.ordinaryStar.findLastIndex((stars) => stars > 0);
    this.nextStage = lastWonStage + 1;
    const hasComeForItemOrStage = record.itemId || record.fbid;
    if (!hasComeForItemOrStage) this.SeleteFBIdx = this.nextStage;
    this.stages = WorldMapData.getHeroStages(record.cityId);
    this.view.getChild('List').numItems = this.stages.length;

    // Ends a tutorial step that waits for this window.
    if (SysGameConfig.GUIDE_ONGOING)
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.MAP_HEROFIGHTING]);
    timer.frameOnce(1, this, this.scrollIfNeeded);
    if (!this.hero) {
      console.error(`英雄数据异常 heroId:${this.city?.heroId}`);
      return;
    }
    this.visits.ShowVisitInfo();
    this.showHero();
  }

  /** Scrolls to the right stage when the window has opened, or when the player has won a stage for the first time. */
  private scrollIfNeeded(): void {
    const hasWonNewStage = WorldMapData.IsWMapHeroFightingBreak;
    if (!hasWonNewStage && !this.scrollsToStage) return;
    WorldMapData.IsWMapHeroFightingBreak = false;
    this.scrollsToStage = false;
    const requestedStage = this.record?.fbid ?? 0;
    const list = this.view.getChild('List');
    if (requestedStage && !hasWonNewStage) {
      const place = placeOfStage(requestedStage);
      // The stage before it stays visible too.
      const firstInView = Math.max(0, place - 1);
      list.scrollToView(firstInView, true, true);
      // A stage that is already won can be swept at once.
      const isWon = place < this.nextStage;
      if (isWon) this.selectHeroFigting(requestedStage);
      return;
    }
    const isFarDown = this.nextStage > CARDS_BEFORE_NEXT;
    const firstVisible = isFarDown ? this.nextStage - CARDS_BEFORE_NEXT : 0;
    list.scrollToView(firstVisible, isFarDown, true);
  }

  /** Shows the hero's picture, name and quality, and the arrows to the cities before and after this one. */
  private showHero(): void {
    const { hero, city, record } = this;
    if (!hero || !city || !record) return;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_heroIcon'), null, hero.id);
    ComFunConfig.getzZICON(view.getChild('lod_quality'), hero.potential);
    view.getChild('text_name').text = ComFunConfig.frameColor(
      hero.name,
      ResConfig.getTxtQulityColor(hero.potential + 1),
    );
    this.setTitle({ strTitle: TemplateReader.getLanguageById2(TITLE_TEXT, city.name) });
    // `btn_left` is the arrow on the right side, which leads to the next city.
    view.getChild('btn_left').visible = WorldMapData.getCityIsClearance(record.cityId + 1);
    view.getChild('btn_right').visible = record.cityId > 1;
  }

  /** Whether the reward ("type:item:count") is an item that the player is collecting, and he needs more of it. */
  private isMissingItem(reward: string): boolean {
    const { itemId: wantedItem = 0, itemNum: wantedCount = 0 } = this.record ?? {};
    const item = Number(reward.split(':')[1]);
    return wantedItem > 0 && item === wantedItem && ComFunConfig.getOwned(wantedItem) < wantedCount;
  }

  /** Draws a stage against the hero: the player fights the next one, and sweeps those that he has won. */
  private renderCard(index: number, card: Card): void {
    const stage = this.stages[index];
    const isWon = index < this.nextStage;
    const { rewards_show: battleRewards, rewards_show1: sweepRewards, battleFood: sweepFood } = stage;
    showPower(card, stage.power_show);
    card.setPage('c_Show', isWon);
    this.showRewards(card, (isWon ? sweepRewards : battleRewards).split(','));
    const cost = card.getChild('com_cost');
    cost.icon = ComFunConfig.getIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    cost.title = ComFunConfig.frameValue(isWon ? sweepFood : foodForBattle());
    this.showStageButton(index, card);
  }

  /** Shows the rewards of a stage. An item that the player needs shines. */
  private showRewards(card: Card, rewards: string[]): void {
    SLOTS.forEach((name, place) => {
      const slot = card.getChild(name);
      const reward = rewards[place];
      slot.visible = !!reward;
      if (reward) ComSlot.setComSlot(slot, reward).showSecondAniSlot(this.isMissingItem(reward));
    });
    const hasMissingItem = rewards.some((reward) => this.isMissingItem(reward));
    card.setPage('c_select', hasMissingItem);
  }

  /** Shows the button that fights or sweeps a stage. */
  private showStageButton(index: number, card: Card): void {
    const isWon = index < this.nextStage;
    const isLocked = index > this.nextStage;
    const isCityCleared = !!this.progress?.passValid;
    const button = card.getChild('btn_ltx');
    button.title = TemplateReader.getLanguageById2(isWon ? Text.SWEEP : Text.FIGHT);
    button.enabled = !isLocked;
    // The button is grey but not disabled: a tap shows a message that the player must win the city's own stages first.
    const mustClearCity = !isWon && !isCityCleared;
    if (mustClearCity) button.grayed = true;
    button.offAll(this);
    if (!isLocked) button.onClick(this, this.selectHeroFigting, [this.stages[index].id]);
    button.setPage('c_ani', index === this.SeleteFBIdx && isCityCleared);
  }

  // Fighting hero stages, and repeating them without a battle

  /** Called for a tap on a stage: opens the sweep of a stage that is won, or lets the player choose a team for the next. */
  selectHeroFigting(stage: number): void {
    const place = placeOfStage(stage);
    const isWon = place < this.nextStage;
    const isCityCleared = this.progress?.passValid;
    if (isWon) this.openSweep(stage);
    else if (!isCityCleared) prompt(Text.CLEAR_STAGE_FIRST, this.city?.name);
    else if (place === this.nextStage) this.chooseTeamFor(stage);
  }

  private openSweep(stage: number): void {
    openPanel(PanelManageIdx.MAP_CITYSWEEPING, {
      fbid: stage,
      neddItemID: this.record?.itemId,
      neddItemNum: this.record?.itemNum,
      training: this.record?.training,
    });
  }

  /** Lets the player choose a team. `createTeamCallbac` then starts the battle. */
  private chooseTeamFor(stage: number): void {
    this.chosenStage = stage;
    openPanel(PanelManageIdx.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_YXZ,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, this.createTeamCallbac, [], false),
    });
  }

  createTeamCallbac(): void {
    ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_YXZ, this.chosenStage);
  }

  // Links to other windows

  /** Opens the hero's own page, where the player can activate or improve him. */
  JumpHeroUI(): void {
    const { hero } = this;
    if (!hero) return;
    const heroes = ManageBasis.classes.HeroData;
    // The page of a hero who is not activated yet has no tabs.
    const isActivated = !!heroes?.getHeroById(hero.id);
    const tabParameter = isActivated ? `,tab:${tabToImprove(hero.id)}` : '';
    const parameters = `type:${HEROES},selectID:${hero.id}${tabParameter}`;
    // "scene:panel"; -1 is the current scene.
    ManageBasis.PanelManage.Jump(`-1:${PanelManageIdx.HERO_CAMP_UI}`, parameters, this);
  }

  /** Opens the list of all cities where the player can get the hero's souls. */
  getHeroFragment(): void {
    const { itemId, itemNum, training } = this.record ?? {};
    openPanel(PanelManageIdx.MAP_HEROFRAGMENT_DROP, {
      heroID: this.hero?.id ?? 0,
      hunt: { itemId, itemNum, training },
    });
  }

  MoveSwitchCity(step: number): void {
    if (!this.record) return;
    this.record.cityId += step;
    this.CityinfoUpData();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** The player may have switched to another city in this window, so the map moves to that city. */
  override closeInterfaceAndRestore(): void {
    const cityId = this.record?.cityId ?? 0;
    super.closeInterfaceAndRestore();
    WorldMap.inst?.MoveToCity(cityId, false);
  }

  override onHide(): void {
    super.onHide();
    this.visits.end();
    WorldMapData.IsWMapHeroFightingBreak = false;
    this.SeleteFBIdx = -1;
  }
}

/** Tab of the hero's own page where the player can use the hero's souls now. */
function tabToImprove(heroId: number): number {
  const canRaiseUnion = ManageBasis.classes.HeroData.getHeroLocaStates(heroId) === SoulUse.RAISE_UNION;
  return canRaiseUnion ? UNION_TAB : STAR_TAB;
}

/** Shows the power of a stage, in red if the player has less. */
function showPower(card: Card, power: number): void {
  const text = card.getChild('text_power');
  text.text = TemplateReader.getLanguageById2(Text.POWER, ComFunConfig.frameValue2(power));
  text.color =
    CharData.TotalPower < power ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
}

/** Food that a full team needs for a battle against a city's hero. */
function foodForBattle(): number {
  return ManageBasis.classes.HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_YXZ);
}
