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
import { RechargeTab } from '../core/RechargeTab';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { dailyVisits } from '../hero/heroes/dailyVisits';
import { SoulUse } from '../hero/heroes/SoulUse';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { ItemEffectTweenData } from '../ui/framework/ItemEffectTweenData';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { rewardTarget } from '../ui/widgets/flyRewards';
import type { HeroFightingData } from './HeroFightingData';
import { placeOfStage } from './rules';
import type { WMapCityClass } from './WMapCityClass';
import type { WMapHeroFightingUIData } from './WMapHeroFightingUIData';
import { WorldMap } from './WorldMap';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';

const { API } = Proto;
const TITLE_TEXT = 503004;
const HELP_TEXT = 9900141;
const VISITS_LEFT_TEXT = 502008;
const VISIT_TIMES_TEXT = 502009;
const VISITS_AT_ONCE = 10;
const FREE_A_DAY_TEXT = 110104;
const MORE_WITH_VIP_TEXT = 501078;
const NO_VISIT_LEFT_TEXT = 501077;
/** Title of the button that leads to the hero's own page. */
const UPGRADE_TEXTS: Record<number, TextId> = {
  [SoulUse.ACTIVATE]: 204025,
  [SoulUse.RAISE_STAR]: 204026,
  [SoulUse.RAISE_UNION]: 212080,
};
/** Value of `type` with which the window of heroes and troops shows heroes. */
const HEROES = 0;
/** Tabs of the hero's own page, where the player raises the hero's unions or his star. */
const UNION_TAB = 8;
const STAR_TAB = 4;
const SLOTS = ['item0', 'item1', 'item2', 'item3'] as const;
const MS_BETWEEN_FLIGHTS = 300;
/** Number of won stages that stay visible above the next one. */
const CARDS_BEFORE_NEXT = 2;

/** Pages of the controller `Show`: how the player can visit the hero. */
enum Visits {
  PAID,
  /** The player must win all stages against the hero first. */
  LOCKED,
  FREE,
}

type Card = UiOf<'WolrdMap/WMapHeroFightingUI.List_item'>;
type HeroStage = RowOf<typeof TemplateReader.FBCITYHERO>;

/** Souls of a hero as a reward: "type:item:count". */
const soul = (item: unknown, count = 1) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`;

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

/** Window of a city's hero: stages to fight or to sweep (repeat without a battle), and visits that bring his souls. */
export class WMapHeroFightingUI extends QF_Dialog<'WolrdMap/WMapHeroFightingUI'> {
  private record: WMapHeroFightingUIData | null = null;
  private stages: HeroStage[] = [];
  /** Index of the stage to fight next; the stages before it are won. */
  private nextStage = 0;
  /** Index of the stage whose button shines; -1 if the player opened the window for a certain item or stage. */
  private SeleteFBIdx = -1;
  /** Id of the stage for which the player chooses a team. */
  private chosenStage = 0;
  /** Price of a paid visit. */
  private CurrVisitConsume = 1;
  /** True until the list has scrolled after the window was opened. */
  private scrollsToStage = false;
  private readonly flyingSouls: HeroFightingData[] = [];

  constructor() {
    super('WolrdMap/WMapHeroFightingUI');
    const { view } = this;
    // `btn_left` is the arrow on the right side, which leads to the next city.
    view.getChild('btn_left').onClick(this, this.MoveSwitchCity, [1]);
    view.getChild('btn_right').onClick(this, this.MoveSwitchCity, [-1]);
    view.getChild('baifang_ltx').onClick(this, this.selectBaiFan, [1]);
    view.getChild('baifang10_ltx').onClick(this, this.selectBaiFan, [VISITS_AT_ONCE]);
    view.getChild('btn_JumpHeroUI').onClick(this, this.JumpHeroUI);
    view.getChild('btn_herofragment').onClick(this, this.getHeroFragment);
    for (const name of ['com_cost_gold', 'com_cost_gold2', 'com_costMore'] as const)
      view.getChild(name).icon = ComFunConfig.getIconUrl(GameDataConfig.RESOURCE_ID_VISIT);
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.renderCard);
  }

  private get progress(): WMapCityClass | undefined {
    return WorldMapData.WCityDataS.get(this.record?.cityId ?? 0);
  }

  private get city(): RowOf<typeof TemplateReader.CITY> | undefined {
    return TemplateReader.getTemplateById(TemplateReader.CITY, this.record?.cityId ?? 0);
  }

  private get hero(): RowOf<typeof TemplateReader.HERO> | undefined {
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
    this.listen();
    GameEventManager.event(GameEventType.WPRLDMAP_HERO_FIGHTING_SHOW);
    return true;
  }

  /** Updates the window while it is open. */
  private listen(): void {
    GameEventManager.onMsg(API.ProtoInstance_InstanceVisitReq, this, this.visitEvent);
    // Battles, purchases and sweeps can change everything.
    GameEventManager.on(GameEventType.WPRLDMAP_HERO_FIGHTING, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerRechargeReq, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoInstance_InstanceMopupInstReq, this, this.CityinfoUpData);
    // The replies below change only the number of visits and the hero's souls.
    for (const message of [
      API.ProtoInstance_InstanceGetInstInfoReq,
      API.ProtoHero_HeroUpStarReq,
      API.ProtoHero_UpgradeHeroAttackReq,
      API.ProtoHero_HeroAttackResetReq,
    ])
      GameEventManager.onMsg(message, this, this.ShowVisitInfo);
  }

  protected override belongingsChanged(): void {
    this.view.getChild('List').refreshVirtualList();
    this.ShowVisitInfo();
  }

  /** Shows the hero of the city with his stages. Also called after a battle or a sweep, and for the next city. */
  CityinfoUpData(): void {
    const { record, progress } = this;
    if (!record || !progress) {
      this.closeInterface();
      return;
    }
    this.showStages(record, progress);
    // Ends a tutorial step that waits for this window.
    if (SysGameConfig.GUIDE_ONGOING)
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.MAP_HEROFIGHTING]);
    timer.frameOnce(1, this, this.scrollIfNeeded);
    if (!this.hero) {
      console.error(`英雄数据异常 heroId:${this.city?.heroId}`);
      return;
    }
    this.ShowVisitInfo();
    this.showHero();
  }

  /** Lists the stages of the city. The button of the next one shines, unless the player has come for another goal. */
  private showStages(
    { cityId, itemId, fbid }: WMapHeroFightingUIData,
    { ordinaryStar: starsByStage }: WMapCityClass,
  ): void {
    const lastWonStage = starsByStage.findLastIndex((stars) => stars > 0);
    this.nextStage = lastWonStage + 1;
    const hasComeForItemOrStage = itemId || fbid;
    if (!hasComeForItemOrStage) this.SeleteFBIdx = this.nextStage;
    this.stages = WorldMapData.getHeroStages(cityId);
    this.view.getChild('List').numItems = this.stages.length;
  }

  /** Scrolls to the right stage when the window has opened, or when the player has won a stage for the first time. */
  private scrollIfNeeded(): void {
    const hasWonNewStage = WorldMapData.IsWMapHeroFightingBreak;
    if (!hasWonNewStage && !this.scrollsToStage) return;
    WorldMapData.IsWMapHeroFightingBreak = false;
    this.scrollsToStage = false;
    const requestedStage = this.record?.fbid ?? 0;
    if (requestedStage && !hasWonNewStage) this.showRequestedStage(requestedStage);
    else this.scrollToNextStage();
  }

  /** Scrolls to the stage for which the window was opened. A stage that is already won can be swept at once. */
  private showRequestedStage(stage: number): void {
    const place = placeOfStage(stage);
    this.view.getChild('List').scrollToView(Math.max(0, place - 1), true, true);
    const isWon = place < this.nextStage;
    if (isWon) this.selectHeroFigting(stage);
  }

  private scrollToNextStage(): void {
    const isFarDown = this.nextStage > CARDS_BEFORE_NEXT;
    const firstVisible = isFarDown ? this.nextStage - CARDS_BEFORE_NEXT : 0;
    this.view.getChild('List').scrollToView(firstVisible, isFarDown, true);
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

  // Visits to the hero

  /** Number of paid visits. */
  private get visitsPerDay(): number {
    return dailyVisits();
  }

  /** Shows how often the player can visit the hero today, and what he has of the hero's souls. */
  ShowVisitInfo(): void {
    const { progress, hero, city } = this;
    if (!progress || !hero || !city) return;
    const { view } = this;
    const { baifangFreeTimes: freeVisitsLeft, baifangTimes: paidVisitsLeft } = progress;
    const { freetime: freeVisitsPerDay } = city;
    const countsText = ComFunConfig.frameAbridgeColorCurrNoZero;
    // `visitNum` is "type:item:count".
    this.CurrVisitConsume = Number(hero.visitNum.split(':')[2]) || 1;
    view.getChild('baifangNum').text =
      TemplateReader.getLanguageById2(VISITS_LEFT_TEXT) + countsText(paidVisitsLeft, this.visitsPerDay);
    view.getChild('text_free').text = TemplateReader.getLanguageById2(
      Text.FREE_VISITS,
      countsText(freeVisitsLeft, freeVisitsPerDay),
    );
    view.getChild('ltx0').text = TemplateReader.getLanguageById2(FREE_A_DAY_TEXT, freeVisitsPerDay);
    this.showPrices();
    this.showVisitButtons(progress);
    this.showSouls(hero);
  }

  /** Unlocks the visits when the player has won all stages against the hero. Free visits come before paid ones. */
  private showVisitButtons({ ordinaryStar: starsByStage, baifangFreeTimes: freeVisitsLeft }: WMapCityClass): void {
    const { view } = this;
    const hasWonAllStages = (starsByStage[this.stages.length - 1] ?? 0) > 0;
    const canVisitFree = hasWonAllStages && freeVisitsLeft > 0;
    const unlockedPage = canVisitFree ? Visits.FREE : Visits.PAID;
    view.setPage('Show', hasWonAllStages ? unlockedPage : Visits.LOCKED);
    for (const name of ['baifang_ltx', 'baifang10_ltx'] as const) view.getChild(name).setPage('c_ani', canVisitFree);
  }

  /** Shows what one visit and several visits cost, and what the player has. */
  private showPrices(): void {
    const { view } = this;
    const { frameValue } = ComFunConfig;
    view.getChild('com_cost_gold').title = frameValue(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT));
    view.getChild('com_cost_gold2').title = frameValue(this.CurrVisitConsume);
    const visits = this.visitsPerTap(VISITS_AT_ONCE) || 1;
    view.getChild('com_costMore').title = frameValue(visits * this.CurrVisitConsume);
    view.getChild('baifang10_ltx').title = TemplateReader.getLanguageById2(VISIT_TIMES_TEXT, visits);
  }

  /** Shows the souls that the player has and needs, and a button to the hero's own page if he can be improved now. */
  private showSouls(hero: RowOf<typeof TemplateReader.HERO>): void {
    const { view } = this;
    const heroes = ManageBasis.classes.HeroData;
    const upgradeText = UPGRADE_TEXTS[heroes.getHeroLocaStates(hero.id)];
    view.getChild('gp_tips').visible = !!upgradeText;
    if (upgradeText) view.getChild('btn_JumpHeroUI').title = TemplateReader.getLanguageById2(upgradeText);
    const owned = ComFunConfig.getOwned(hero.needSoul);
    const needed = heroes.getHeroSoulNeedNum(hero.id);
    const slot = view.getChild('com_slot_hero');
    ComSlot.setComSlot(slot, soul(hero.needSoul, owned)).showNum(true);
    slot.getChild('text_num').text = needed > 0 ? `${owned}/${needed}` : String(owned);
  }

  private get affordableVisits(): number {
    return Math.floor(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT) / this.CurrVisitConsume);
  }

  /** Number of visits that one tap makes, at most `most`. Free visits are used first and never mixed with paid ones. */
  private visitsPerTap(most: number): number {
    const { baifangFreeTimes: freeLeft = 0, baifangTimes: paidLeft = 0 } = this.progress ?? {};
    if (freeLeft > 0) return Math.min(most, freeLeft);
    return Math.max(0, Math.min(most, this.affordableVisits, paidLeft));
  }

  /** Visits the hero up to `most` times, or tells the player how he can get more visits. */
  selectBaiFan(most: number): void {
    const { progress, record } = this;
    if (!progress || !record) return;
    const visits = this.visitsPerTap(most);
    if (!visits) {
      this.offerMoreVisits();
      return;
    }
    WorldMapLogic.sendVisit(record.cityId, visits);
    if (!SysGameConfig.GUIDE_ONGOING) return;
    // Reports only the tap. `WorldMapLogic.recvVisit` ends the tutorial step after the reply.
    GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS, ['GuideMask']);
    GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
  }

  /** Shows how the player can get more visits: with items, or with a higher VIP level. */
  private offerMoreVisits(): void {
    if (this.affordableVisits <= 0) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_VISIT });
    } else if (this.visitsPerDay < mostVisits()) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        content: TemplateReader.getLanguageById2(MORE_WITH_VIP_TEXT),
        okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
      });
    } else {
      prompt(NO_VISIT_LEFT_TEXT);
    }
  }

  /** Lets a soul fly to the player's bag for each visit that the server has confirmed. */
  private visitEvent(reply: Reply<'ProtoInstance_InstanceVisitReq'> & { requestVisitNum: number }): void {
    const heroID = this.hero?.id ?? 0;
    const lastGroup = this.flyingSouls.at(-1);
    if (lastGroup?.heroID === heroID) lastGroup.num += reply.requestVisitNum;
    else this.flyingSouls.push({ heroID, num: reply.requestVisitNum });
    timer.loop(MS_BETWEEN_FLIGHTS, this, this.animateNextSoul);
    this.ShowVisitInfo();
  }

  /** Lets one soul fly to the player's bag. Called at intervals until all have arrived. */
  private animateNextSoul(): void {
    const [souls] = this.flyingSouls;
    if (!souls) {
      timer.clear(this, this.animateNextSoul);
      return;
    }
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), {
        data: soul(TemplateReader.getTemplateById(TemplateReader.HERO, souls.heroID)?.needSoul),
        dropCom: this.view.getChild('gra_dropCom'),
        targetCom: rewardTarget(),
      }),
    );
    souls.num--;
    if (souls.num <= 0) this.flyingSouls.shift();
    if (!this.flyingSouls.length) timer.clear(this, this.animateNextSoul);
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
    WorldMapData.IsWMapHeroFightingBreak = false;
    this.SeleteFBIdx = -1;
    this.flyingSouls.length = 0;
  }
}

/** Tab of the hero's own page where the player can use the hero's souls now. */
function tabToImprove(heroId: number): number {
  const canRaiseUnion = ManageBasis.classes.HeroData.getHeroLocaStates(heroId) === SoulUse.RAISE_UNION;
  return canRaiseUnion ? UNION_TAB : STAR_TAB;
}

/** Paid visits per day at the highest VIP level. */
function mostVisits(): number {
  return Math.max(0, ...TemplateReader.getTemplateArray(TemplateReader.VIP).map((row) => row.visitTimes || 0));
}
