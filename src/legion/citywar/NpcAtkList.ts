import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Tab } from '../../core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { NpcCounterattackLogic } from '../../events/NpcCounterattackLogic';
import { ServerMissionLogic } from '../../events/ServerMissionLogic';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL } from '../../worldmap/cityRules';
import { showCity } from '../../worldmap/goToCity';
import { WMapCitySelectData } from '../../worldmap/WMapCitySelectData';
import { WorldMapData } from '../../worldmap/WorldMapData';

const REWARDS_SETTING = 1127024;
const PREVIEW_ITEMS = [10001, 10021, 10002];
const COUNTERATTACK_BEGUN_TEXT = 108417;
const DEMONS_TEXT = 108235;
const NEXT_IN_TEXT = 110228;
const ARRIVES_IN_TEXT = 501040;
const ARRIVED_TEXT = 501041;
const TO_CLEAR_TEXT = 501089;
/** Seconds before the next attack from which the page shows that it is near. */
const SOON_SECONDS = 7200;
/** Level from which players no longer get hints for beginners. */
const HINTS_BELOW_LEVEL = 31;
const FIRST_ARMY = 1;
/** Page of a city's controller "cState". This list only shows cities that are attacked. */
const ATTACKED_PAGE = 1;
/** Server mission that is done when the legions hold enough cities. `place` is its index in the chapter. */
const CITIES_MISSION = { chapter: 2, place: 1 };
/** Id of the event whose text is the default title of the page. */
const DEFAULT_EVENT = 1;

/**
 * What the page shows, as numbers for the UI controller "c_State". `PRELUDE` and `WAITING`: during the server missions
 * before the first attacks. `NEAR`: the next attack begins within `SOON_SECONDS`.
 */
enum Show {
  LIST,
  QUIET,
  PRELUDE,
  NEAR,
  WAITING,
}

/**
 * The cities that NPC armies (computer enemies) attack. An army first marches to its city; a row shows when it arrives,
 * and the reward for beating it. A button leads to the city, or to the campaign if the player has not come that far.
 *
 * While there is no attack, the page shows when the next army comes, or what must happen before the first one
 * (`whatToShow`). `UpData` lists the cities, and `ListNumUpData` updates the countdowns.
 */
export class NpcAtkList extends Page<'Legion/Com_NpcAtkList'> {
  /** The attacked cities. */
  private cities: CityCellData[] = [];
  /** Number of cities that the player has cleared in the campaign. */
  private clearedCities = 0;

  constructor() {
    super('Legion/Com_NpcAtkList');
    const { view } = this;
    const list = view.getChild('list');
    list.setVirtual();
    list.setRenderer(this, this.ItemRenderer);
    view.getChild('btn_rank').visible = !!ManageBasis.PanelManage.getPanelData(P.NPCATK_RANK);
    view.getChild('btn_rank').onClick(this, () => openPanel(P.NPCATK_RANK));
    fillRewards(view.getChild('lst_rewards'), TemplateReader.getGameConfig(REWARDS_SETTING));
    view.getChild('lst_icon').setRenderer(this, this.drawPreview);
  }

  /** Lists the attacks. The player has seen them now, so that their red dot disappears. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.updateTitle();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.ListNumUpData);
    GameEventManager.on(E.CITY_UPDATE, this, () => timer.callLater(this, this.UpData));
    for (const event of [E.ACTIVITY_UPDATE, E.NPC_COUNTERATTACK_UPDATE])
      GameEventManager.on(event, this, this.updateTitle);
    CityData.inst.seeNpcAttacks();
    this.clearedCities = WorldMapData.getMaxCityPid();
    this.UpData();
    return true;
  }

  private updateTitle(): void {
    this.view.getChild('title').text = this.titleOfAttacks();
  }

  /** Names the event to which the attacks belong: the counterattack, the demon army, or the usual attacks. */
  private titleOfAttacks(): string {
    const { isStart, isEnd } = NpcCounterattackLogic.inst.m_sInfo;
    if (isStart && !isEnd) return TemplateReader.getLanguageById(COUNTERATTACK_BEGUN_TEXT);
    const { ActivityLogic: activities } = ManageBasis;
    // The demon army has a window of its own, or a tab in the window that collects several events.
    const isDemonArmyRunning = [P.ACTIVITY_MAGIC_ARMY_ATTACK_CITY, Tab.MAGIC_ARMY_ATTACK_CITY].some((panel) => {
      const event = activities?.getDataByPanelID(panel);
      return event && activities.isStart(event.activityId);
    });
    if (isDemonArmyRunning) return TemplateReader.getLanguageById(DEMONS_TEXT);
    return TemplateReader.getTemplateById(TemplateReader.EVENT, DEFAULT_EVENT)?.describe ?? '';
  }

  /**
   * Called when the page opens and when cities change: lists the attacked cities, and chooses what the page shows.
   * Between such changes, only the countdowns are updated.
   */
  private UpData(): void {
    const { view } = this;
    this.cities = attackedCities();
    this.ListNumUpData();
    const show = this.whatToShow();
    view.setPage('c_State', show);

    if (show === Show.PRELUDE)
      view.getChild('text_city2').text = TemplateReader.getLanguageById2(
        Text.CITIES_HELD,
        NpcCounterattackLogic.getHeldCityNum(),
      );
    else this.updateTitle();

    const showsPreview = show === Show.PRELUDE || show === Show.WAITING;
    view.getChild('lst_icon').numItems = showsPreview ? PREVIEW_ITEMS.length : 0;
  }

  /** On a new server, legions must first hold enough cities (a server mission). Until then the attacks are announced. */
  private whatToShow(): Show {
    const missions = ServerMissionLogic.inst;
    const areCitiesMissing = missions.isMissionOpen(CITIES_MISSION.chapter, CITIES_MISSION.place);
    if (areCitiesMissing) return Show.PRELUDE;
    if (this.cities.length) return Show.LIST;
    if (missions.isFirstWarMissionOpen()) return Show.WAITING;
    return secondsToNextArmy() < SOON_SECONDS ? Show.NEAR : Show.QUIET;
  }

  /** Called every second: redraws the list, whose rows have countdowns, and shows when the next army arrives. */
  private ListNumUpData(): void {
    this.view.getChild('list').numItems = this.cities.length;
    this.view.getChild('text_prompt').text = TemplateReader.getLanguageById2(
      NEXT_IN_TEXT,
      ComFunConfig.frameTime(secondsToNextArmy()),
    );
  }

  /** Shows a city with the army that attacks it and the reward for beating that army. */
  private ItemRenderer(index: number, item: UiOf<'Legion/Com_NpcAtkList.list_item'>): void {
    const { m_nCityID: id, m_temCity: row, m_nAtkRemain: arrival, m_strAtkName, m_nAtkIcon } = this.cities[index];
    const secondsToArrival = arrival - CharData.time;
    item.name = `city_${id}`;
    item.setPage('cState', ATTACKED_PAGE);

    fillRewards(item.getChild('list_rewards'), rewardFor(this.cities[index]));
    item.getChild('text_cityname').text = row?.name ?? '';
    ComSlot.setComSlot(item.getChild('lod_city'), `${ComSlot.HERO}:${m_nAtkIcon}:-1`, false);
    item.getChild('text_name').text = m_strAtkName;
    item.getChild('text_atkinfo').text =
      secondsToArrival <= 0
        ? TemplateReader.getLanguageById2(ARRIVED_TEXT, row?.name, id)
        : TemplateReader.getLanguageById2(ARRIVES_IN_TEXT, TimeUtil.numberToTime(secondsToArrival), row?.name, id);

    // A city that the player has cleared in the campaign has a button that leads there. Another one has a button to the
    // campaign, and shows how many cities he must still clear. The ids of the campaign's cities are their numbers in
    // it.
    const previousNumber = row?.preCity ?? 0;
    const citiesToClear = previousNumber + 1 - this.clearedCities;
    const isOutOfReach = citiesToClear > 0;
    item.setPage('cState1', WorldMapData.getCityIsClearance(id));
    item.getChild('text_ing').visible = isOutOfReach;
    item.getChild('text_ing').text = TemplateReader.getLanguageById2(TO_CLEAR_TEXT, citiesToClear);
    // A frame points beginners to the button.
    item.getChild('ani_select').visible = !isOutOfReach && CharData.lv < HINTS_BELOW_LEVEL;

    const cityButton = item.getChild('btn_forward');
    const campaignButton = item.getChild('btn_goto');
    for (const button of [cityButton, campaignButton]) button.offAll(this);
    cityButton.onClick(this, this.toCity, [id]);
    campaignButton.onClick(this, this.toCampaign);
  }

  /** Shows an attacked city on the world map, where its button for the war is pointed out. */
  private toCity(id: number): void {
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
    if ((row?.preCity ?? 0) > WorldMapData.getMaxCityClearancePid()) {
      prompt(Text.CLEAR_STAGE_FIRST, row?.name);
      return;
    }
    WMapCitySelectData.WMapComFlash = 'btn_war';
    showCity(id);
  }

  /** Shows the next city of the campaign. If the player's level is too low for it, shows where to get experience. */
  private toCampaign(): void {
    const canPlayNextCity = WorldMapData.getIsCityClearance();
    if (canPlayNextCity) {
      showCity(WorldMapData.getMaxCityId());
      return;
    }
    openPanel(P.COMMON_ITEM_ACCESSPOPUP, {
      itemID: GameDataConfig.RESOURCE_ID_EXP,
      memo: TemplateReader.getLanguageById(Text.GAIN_EXPERIENCE),
    });
  }

  private drawPreview(index: number, slot: UiComponent): void {
    ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${PREVIEW_ITEMS[index]}:0`, false);
  }
}

/** Cities that NPC armies attack, first those that an army has already reached. The capital is not listed. */
function attackedCities(): CityCellData[] {
  const now = CharData.time;
  const isArmyOnItsWay = ({ m_nAtkRemain: arrival }: CityCellData) => Number(arrival > now);
  return CityData.getNpcAtkCityList()
    .map((id) => CityData.inst.getCityInfo(id)!)
    .filter(({ m_temCity }) => m_temCity?.cityType !== CAPITAL)
    .sort((a, b) => isArmyOnItsWay(a) - isArmyOnItsWay(b) || a.m_nCityID - b.m_nCityID);
}

/** Seconds until the next NPC army reaches a city. */
function secondsToNextArmy(): number {
  const now = CharData.time;
  return CityData.getNpcAtkTime(now, NpcCounterattackLogic.inst.m_sInfo.getNextRoundTime()) - now;
}

/** Reward "type:id:count" for beating the army that attacks a city. */
function rewardFor({ m_nAtkNpcId }: CityCellData): string {
  const army =
    TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, m_nAtkNpcId) ??
    TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, FIRST_ARMY);
  if (!army) return '';
  const [type, id, count] = army.reward.split(':');
  return `${type}:${id}:${Number(count) * army.num}`;
}
