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
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { dailyVisits } from '../hero/heroes/dailyVisits';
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
/** Title of the button that leads to the hero's own page, by the hero's state. */
const HERO_PAGE_TEXTS: Record<number, TextId> = { 1: 204025, 2: 204026, 4: 212080 };
const UNION_STATE = 4;
const UNION_TAB = 8;
const STAR_TAB = 4;
const HEROES_PER_TEAM = 5;
const SLOTS = ['item0', 'item1', 'item2', 'item3'] as const;
const MS_BETWEEN_FLIGHTS = 300;

type Card = UiOf<'WolrdMap/WMapHeroFightingUI.List_item'>;
type HeroStage = RowOf<typeof TemplateReader.FBCITYHERO>;

const soul = (item: unknown, count = 1) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`;

/** Window of a city's hero: stages to fight or to sweep (repeat without a battle), and visits that bring his souls. */
export class WMapHeroFightingUI extends QF_Dialog<'WolrdMap/WMapHeroFightingUI'> {
  private record: WMapHeroFightingUIData | null = null;
  private stages: HeroStage[] = [];
  /** Index of the stage to fight next; the stages before it are won. */
  private nextStage = 0;
  private SeleteFBIdx = -1;
  private chosenStage = 0;
  private CurrVisitConsume = 1;
  private scrollsToStage = false;
  private readonly flyingSouls: HeroFightingData[] = [];

  constructor() {
    super('WolrdMap/WMapHeroFightingUI');
    const { view } = this;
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

  override onDisplay(record: WMapHeroFightingUIData | null): boolean {
    if (!record || record.cityId < 1 || record.cityId > SysGameConfig.WORLD_MAP_CITY_MAX_NUMBER) return false;
    if (!WorldMapData.WCityDataS.has(record.cityId)) {
      prompt(Text.CLEAR_STAGE_FIRST, cityName(record.cityId));
      return false;
    }
    super.onDisplay(record);
    this.scrollsToStage = !record.isBack();
    this.record = record;
    this.CityinfoUpData();
    GameEventManager.onMsg(API.ProtoInstance_InstanceVisitReq, this, this.visitEvent);
    GameEventManager.on(GameEventType.WPRLDMAP_HERO_FIGHTING, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoPlayer_PlayerRechargeReq, this, this.CityinfoUpData);
    GameEventManager.onMsg(API.ProtoInstance_InstanceMopupInstReq, this, this.CityinfoUpData);
    for (const message of [
      API.ProtoInstance_InstanceGetInstInfoReq,
      API.ProtoHero_HeroUpStarReq,
      API.ProtoHero_UpgradeHeroAttackReq,
      API.ProtoHero_HeroAttackResetReq,
    ]) {
      GameEventManager.onMsg(message, this, this.ShowVisitInfo);
    }
    GameEventManager.event(GameEventType.WPRLDMAP_HERO_FIGHTING_SHOW);
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('List').refreshVirtualList();
    this.ShowVisitInfo();
  }

  CityinfoUpData(): void {
    const { record, progress } = this;
    if (!record || !progress) {
      this.closeInterface();
      return;
    }
    this.nextStage = progress.ordinaryStar.findLastIndex((stars) => stars > 0) + 1;
    if (!record.itemId && !record.fbid) this.SeleteFBIdx = this.nextStage;
    this.stages = WorldMapData.getHeroStages(record.cityId);
    this.view.getChild('List').numItems = this.stages.length;
    if (SysGameConfig.GUIDE_ONGOING)
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT, [PanelManageIdx.MAP_HEROFIGHTING]);
    timer.frameOnce(1, this, this.settleList);
    if (!this.hero) {
      console.error(`英雄数据异常 heroId:${this.city?.heroId}`);
      return;
    }
    this.ShowVisitInfo();
    this.showHero();
  }

  private settleList(): void {
    const fbid = this.record?.fbid ?? 0;
    if (WorldMapData.IsWMapHeroFightingBreak) {
      WorldMapData.IsWMapHeroFightingBreak = false;
    } else if (!this.scrollsToStage) {
      return;
    } else if (fbid) {
      this.scrollsToStage = false;
      const number = fbid % 100;
      this.view.getChild('List').scrollToView(Math.max(0, number - 2), true, true);
      if (this.nextStage > number - 1) this.selectHeroFigting(fbid);
      return;
    }
    this.scrollsToStage = false;
    this.view.getChild('List').scrollToView(this.nextStage > 2 ? this.nextStage - 2 : 0, this.nextStage > 2, true);
  }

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
    view.getChild('btn_left').visible = WorldMapData.getCityIsClearance(record.cityId + 1);
    view.getChild('btn_right').visible = record.cityId > 1;
  }

  private isMissingItem(reward: string): boolean {
    const { itemId = 0, itemNum = 0 } = this.record ?? {};
    return itemId > 0 && Number(reward.split(':')[1]) === itemId && ComFunConfig.getOwned(itemId) < itemNum;
  }

  private renderCard(index: number, card: Card): void {
    const row = this.stages[index];
    const won = index < this.nextStage;
    const power = card.getChild('text_power');
    power.text = TemplateReader.getLanguageById2(Text.POWER, ComFunConfig.frameValue2(row.power_show));
    power.color =
      CharData.TotalPower < row.power_show
        ? GameDataConfig.RGB_C_JINGSHIHONGColor
        : GameDataConfig.RGB_C_ZiSeManZuLvColor;
    card.setPage('c_Show', won);
    const rewards = (won ? row.rewards_show1 : row.rewards_show).split(',');
    SLOTS.forEach((name, place) => {
      const slot = card.getChild(name);
      const reward = rewards[place];
      slot.visible = !!reward;
      if (reward) ComSlot.setComSlot(slot, reward).showSecondAniSlot(this.isMissingItem(reward));
    });
    card.setPage(
      'c_select',
      rewards.some((reward) => this.isMissingItem(reward)),
    );
    const food = won
      ? row.battleFood
      : ManageBasis.classes.HeroData.getCombatNeedFood(HEROES_PER_TEAM, BattleType.COMBAT_TYPE_YXZ);
    const cost = card.getChild('com_cost');
    cost.icon = ComFunConfig.getIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    cost.title = ComFunConfig.frameValue(food);
    const button = card.getChild('btn_ltx');
    button.title = TemplateReader.getLanguageById2(won ? Text.SWEEP : Text.FIGHT);
    button.enabled = index <= this.nextStage;
    // The button is grey but not disabled: a tap shows a message that the player must win the city's stages before he
    // can fight its hero.
    if (!won && !this.progress?.passValid) button.grayed = true;
    button.offAll(this);
    if (index <= this.nextStage) button.onClick(this, this.selectHeroFigting, [row.id]);
    button.setPage('c_ani', index === this.SeleteFBIdx && this.progress?.passValid ? 1 : 0);
  }

  // Visits to the hero

  private get visitsPerDay(): number {
    return dailyVisits();
  }

  ShowVisitInfo(): void {
    const { progress, hero, city } = this;
    if (!progress || !hero || !city) return;
    const { view } = this;
    const free = progress.baifangFreeTimes;
    const { frameAbridgeColorCurrNoZero: left, frameValue } = ComFunConfig;
    this.CurrVisitConsume = Number(hero.visitNum.split(':')[2]) || 1;
    view.getChild('baifangNum').text =
      TemplateReader.getLanguageById2(VISITS_LEFT_TEXT) + left(progress.baifangTimes, this.visitsPerDay);
    view.getChild('text_free').text = TemplateReader.getLanguageById2(Text.FREE_VISITS, left(free, city.freetime));
    view.getChild('ltx0').text = TemplateReader.getLanguageById2(FREE_A_DAY_TEXT, city.freetime);
    view.getChild('com_cost_gold').title = frameValue(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT));
    view.getChild('com_cost_gold2').title = frameValue(this.CurrVisitConsume);
    const several = this.visitsPerTap(VISITS_AT_ONCE) || 1;
    view.getChild('com_costMore').title = frameValue(several * this.CurrVisitConsume);
    view.getChild('baifang10_ltx').title = TemplateReader.getLanguageById2(VISIT_TIMES_TEXT, several);
    const offer = HERO_PAGE_TEXTS[ManageBasis.classes.HeroData.getHeroLocaStates(hero.id)];
    view.getChild('gp_tips').visible = !!offer;
    if (offer) view.getChild('btn_JumpHeroUI').title = TemplateReader.getLanguageById2(offer);
    const open = (progress.ordinaryStar[this.stages.length - 1] ?? 0) > 0;
    view.setPage('Show', !open ? 1 : free > 0 ? 2 : 0);
    for (const name of ['baifang_ltx', 'baifang10_ltx'] as const)
      view.getChild(name).setPage('c_ani', open && free > 0);
    const owned = ComFunConfig.getOwned(hero.needSoul);
    const needed = ManageBasis.classes.HeroData.getHeroSoulNeedNum(hero.id);
    const slot = view.getChild('com_slot_hero');
    ComSlot.setComSlot(slot, soul(hero.needSoul, owned)).showNum(true);
    slot.getChild('text_num').text = needed > 0 ? `${owned}/${needed}` : String(owned);
  }

  private get affordableVisits(): number {
    return Math.floor(ComFunConfig.getOwned(GameDataConfig.RESOURCE_ID_VISIT) / this.CurrVisitConsume);
  }

  /** Number of visits that one tap makes, at most `most`. Free visits are used first and never mixed with paid ones. */
  private visitsPerTap(most: number): number {
    const { baifangFreeTimes: free = 0, baifangTimes: paid = 0 } = this.progress ?? {};
    return free > 0 ? Math.min(most, free) : Math.max(0, Math.min(most, this.affordableVisits, paid));
  }

  selectBaiFan(most: number): void {
    const { progress, record } = this;
    if (!progress || !record) return;
    const count = this.visitsPerTap(most);
    if (count) {
      WorldMapLogic.sendVisit(record.cityId, count);
      if (!SysGameConfig.GUIDE_ONGOING) return;
      GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESS, ['GuideMask']);
      GameEventManager.event(GameEventType.GUIDE_PLAYANIMATION);
    } else if (this.affordableVisits <= 0) {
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

  private visitEvent(reply: Reply<'ProtoInstance_InstanceVisitReq'> & { requestVisitNum: number }): void {
    const heroID = this.hero?.id ?? 0;
    const last = this.flyingSouls.at(-1);
    if (last?.heroID === heroID) last.num += reply.requestVisitNum;
    else this.flyingSouls.push({ heroID, num: reply.requestVisitNum });
    timer.loop(MS_BETWEEN_FLIGHTS, this, this.animateNextSoul);
    this.ShowVisitInfo();
  }

  private animateNextSoul(): void {
    const first = this.flyingSouls[0];
    if (!first) {
      timer.clear(this, this.animateNextSoul);
      return;
    }
    ManageBasis.TweenEffect.createGetItemEffect(
      Object.assign(new ItemEffectTweenData(), {
        data: soul(TemplateReader.getTemplateById(TemplateReader.HERO, first.heroID)?.needSoul),
        dropCom: this.view.getChild('gra_dropCom'),
        targetCom: rewardTarget(),
      }),
    );
    if (--first.num <= 0) this.flyingSouls.shift();
    if (!this.flyingSouls.length) timer.clear(this, this.animateNextSoul);
  }

  // Fighting hero stages, and repeating them without a battle

  selectHeroFigting(stage: number): void {
    const place = placeOfStage(stage);
    if (place < this.nextStage) {
      openPanel(PanelManageIdx.MAP_CITYSWEEPING, {
        fbid: stage,
        neddItemID: this.record?.itemId,
        neddItemNum: this.record?.itemNum,
        training: this.record?.training,
      });
    } else if (!this.progress?.passValid) {
      prompt(Text.CLEAR_STAGE_FIRST, this.city?.name);
    } else if (place === this.nextStage) {
      this.chosenStage = stage;
      openPanel(PanelManageIdx.HERO_TEAM_WND, {
        nFormationID: BattleType.COMBAT_TYPE_YXZ,
        aryHero: heroCandidates(),
        hCallback: Callback.of(this, this.createTeamCallbac, [], false),
      });
    }
  }

  createTeamCallbac(): void {
    ManageBasis.classes.CampaginLogic.reqBattleInfo(BattleType.COMBAT_TYPE_YXZ, this.chosenStage);
  }

  // Links to other windows

  JumpHeroUI(): void {
    const { hero } = this;
    if (!hero) return;
    const heroes = ManageBasis.classes.HeroData;
    const tab = heroes?.getHeroById(hero.id)
      ? `,tab:${heroes.getHeroLocaStates(hero.id) === UNION_STATE ? UNION_TAB : STAR_TAB}`
      : '';
    ManageBasis.PanelManage.Jump(`-1:${PanelManageIdx.HERO_CAMP_UI}`, `type:0,selectID:${hero.id}${tab}`, this);
  }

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

/** Paid visits per day at the highest VIP level. */
function mostVisits(): number {
  return Math.max(0, ...TemplateReader.getTemplateArray(TemplateReader.VIP).map((row) => row.visitTimes || 0));
}
