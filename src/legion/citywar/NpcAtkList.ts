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
import { Text, type TextId } from '../../core/texts';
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
const SOON_SECONDS = 7200;
const HINTS_BELOW_LEVEL = 31;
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

/** Armies of computer enemies that march on cities. */
export class NpcAtkList extends Page<'Legion/Com_NpcAtkList'> {
  private cities: CityCellData[] = [];
  private campaignStage = 0;
  private secondsUntilNext = 0;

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

  override onDisplay(): boolean {
    super.onDisplay();
    this.updateTitle();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.ListNumUpData);
    GameEventManager.on(E.CITY_UPDATE, this, () => timer.callLater(this, this.UpData));
    for (const event of [E.ACTIVITY_UPDATE, E.NPC_COUNTERATTACK_UPDATE])
      GameEventManager.on(event, this, this.updateTitle);
    CityData.inst.seeNpcAttacks();
    this.campaignStage = WorldMapData.getMaxCityPid();
    this.UpData();
    return true;
  }

  private updateTitle(): void {
    const text = (id: TextId) => TemplateReader.getLanguageById(id);
    const { isStart, isEnd } = NpcCounterattackLogic.inst.m_sInfo;
    const { ActivityLogic: activities } = ManageBasis;
    const demons = [P.ACTIVITY_MAGIC_ARMY_ATTACK_CITY, Tab.MAGIC_ARMY_ATTACK_CITY].some((panel) => {
      const event = activities?.getDataByPanelID(panel);
      return event && activities.isStart(event.activityId);
    });
    this.view.getChild('title').text =
      isStart && !isEnd
        ? text(COUNTERATTACK_BEGUN_TEXT)
        : demons
          ? text(DEMONS_TEXT)
          : (TemplateReader.getTemplateById(TemplateReader.EVENT, DEFAULT_EVENT)?.describe ?? '');
  }

  private UpData(): void {
    const { view } = this;
    const now = CharData.time;
    const isAhead = ({ m_nAtkRemain }: CityCellData) => Number(m_nAtkRemain > now);
    this.cities = CityData.getNpcAtkCityList()
      .map((id) => CityData.inst.getCityInfo(id)!)
      .filter(({ m_temCity }) => m_temCity?.cityType !== CAPITAL)
      .sort((a, b) => isAhead(a) - isAhead(b) || a.m_nCityID - b.m_nCityID);
    this.ListNumUpData();
    const missions = ServerMissionLogic.inst;
    const isPrelude = !ManageBasis.CrossServerLogic.isCrossService() && missions.isMissionOpen(2, 1);
    const show = isPrelude
      ? Show.PRELUDE
      : this.cities.length
        ? Show.LIST
        : missions.isFirstWarMissionOpen()
          ? Show.WAITING
          : this.secondsUntilNext < SOON_SECONDS
            ? Show.NEAR
            : Show.QUIET;
    view.setPage('c_State', show);
    if (!isPrelude) this.updateTitle();
    if (isPrelude)
      view.getChild('text_city2').text = TemplateReader.getLanguageById2(
        Text.CITIES_HELD,
        NpcCounterattackLogic.getHeldCityNum(),
      );
    view.getChild('lst_icon').numItems = show === Show.PRELUDE || show === Show.WAITING ? PREVIEW_ITEMS.length : 0;
  }

  private ListNumUpData(): void {
    const now = CharData.time;
    this.view.getChild('list').numItems = this.cities.length;
    const next = CityData.getNpcAtkTime(now, NpcCounterattackLogic.inst.m_sInfo.getNextRoundTime());
    this.secondsUntilNext = next - now;
    this.view.getChild('text_prompt').text = TemplateReader.getLanguageById2(
      NEXT_IN_TEXT,
      ComFunConfig.frameTime(this.secondsUntilNext),
    );
  }

  private ItemRenderer(index: number, item: UiOf<'Legion/Com_NpcAtkList.list_item'>): void {
    const { m_nCityID: id, m_temCity: row, m_nAtkRemain, m_strAtkName, m_nAtkIcon, m_nAtkNpcId } = this.cities[index];
    const now = CharData.time;
    const { lv } = CharData;
    const npc =
      TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, m_nAtkNpcId) ??
      TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, 1);
    const [type, reward, count] = (npc?.reward ?? '').split(':');
    const missing = (row?.preCity ?? 0) - this.campaignStage + 1;
    const isFar = missing > 0;
    item.name = `city_${id}`;
    item.setPage('cState', 1);
    item.setPage('cState1', WorldMapData.getCityIsClearance(id));
    fillRewards(item.getChild('list_rewards'), npc ? `${type}:${reward}:${Number(count) * npc.num}` : '');
    item.getChild('text_cityname').text = row?.name ?? '';
    ComSlot.setComSlot(item.getChild('lod_city'), `${ComSlot.HERO}:${m_nAtkIcon}:-1`, false);
    item.getChild('text_name').text = m_strAtkName;
    item.getChild('text_atkinfo').text =
      m_nAtkRemain <= now
        ? TemplateReader.getLanguageById2(ARRIVED_TEXT, row?.name, id)
        : TemplateReader.getLanguageById2(ARRIVES_IN_TEXT, TimeUtil.numberToTime(m_nAtkRemain - now), row?.name, id);
    item.getChild('text_ing').visible = isFar;
    item.getChild('text_ing').text = TemplateReader.getLanguageById2(TO_CLEAR_TEXT, missing);
    item.getChild('ani_select').visible = !isFar && lv < HINTS_BELOW_LEVEL;
    const forward = item.getChild('btn_forward');
    const campaign = item.getChild('btn_goto');
    for (const button of [forward, campaign]) button.offAll(this);
    forward.onClick(this, this.toCity, [id]);
    campaign.onClick(this, this.toCampaign);
  }

  private toCity(id: number): void {
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, id);
    if ((row?.preCity ?? 0) > WorldMapData.getMaxCityClearancePid()) {
      prompt(Text.CLEAR_STAGE_FIRST, row?.name);
      return;
    }
    WMapCitySelectData.WMapComFlash = 'btn_war';
    showCity(id);
  }

  private toCampaign(): void {
    if (WorldMapData.getIsCityClearance()) {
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
