import { ACTIVITY_BATTLEFIELD_COLLECTION_TAB as Tab } from '../../core/ACTIVITY_BATTLEFIELD_COLLECTION_TAB';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { NpcCounterattackLogic } from '../../events/NpcCounterattackLogic';
import { ServerMissionLogic } from '../../events/ServerMissionLogic';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL } from '../../worldmap/cityRules';
import { type CityRow, ItemRenderer } from './attackedCityRow';

const REWARDS_SETTING = 1127024;
const PREVIEW_ITEMS = [10001, 10021, 10002];
const COUNTERATTACK_BEGUN_TEXT = 108417;
const DEMONS_TEXT = 108235;
const NEXT_IN_TEXT = 110228;
/** Seconds before the next attack from which the page shows that it is near. */
const SOON_SECONDS = 7200;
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
 * (`whatToShow`). `UpData` lists the cities again when they have changed. `ListNumUpData` updates the countdowns each
 * second.
 */
export class NpcAtkList extends Page<'Legion/Com_NpcAtkList'> {
  /** The attacked cities. */
  private cities: CityCellData[] = [];

  constructor() {
    super('Legion/Com_NpcAtkList');
    const { view } = this;
    const list = view.getChild('list');
    list.setVirtual();
    list.setRenderer(this, (index: number, item: CityRow) => ItemRenderer(this.cities[index], item));
    view.getChild('btn_rank').visible = !!ManageBasis.PanelManage.getPanelData(P.NPCATK_RANK);
    view.getChild('btn_rank').onClick(this, () => openPanel(P.NPCATK_RANK));
    fillRewards(view.getChild('lst_rewards'), TemplateReader.getGameConfig(REWARDS_SETTING));
    view.getChild('lst_icon').setRenderer(this, (index: number, slot: UiComponent) => {
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${PREVIEW_ITEMS[index]}:0`, false);
    });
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
