import { HOUR } from '../../core/day';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { hourlyYield } from '../rules';

const NEXT_TEXT = 601761;
const CITIES_TEXT = 601007;
const GATHERED_TEXT = 601755;
const READY_IN_TEXT = 601763;
const FULL_TEXT = 601764;
const BONUSES_TEXT = 601843;

/** Bonus of the player's post on the levy, in ten-thousandths. */
function levyBonus(): number {
  const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID());
  return fame?.[`LegionLevyPeace${LegionData.inst.ownJob as 1}`] ?? 0;
}

/** Resources that a territory level yields per hour. */
export const yieldOf = (row: TableRows['FACTION_COLLECTION']): string =>
  hourlyYield(row.in_reward, levyBonus(), numberSetting(Setting.BASE_HOUR), 1);

/** All rewards of a territory level, the highest quality first. */
function bestFirst(row: TableRows['FACTION_COLLECTION']): string {
  const item = (entry: string) => entry.split(':')[1];
  const quality = (entry: string) => TemplateReader.getTemplateById(TemplateReader.ITEM, item(entry))?.quality ?? 0;
  return [...(TemplateReader.getRateBoxItemArray(row.pro_reward) ?? []), ...splitList(yieldOf(row))]
    .sort((a, b) => quality(b) - quality(a) || item(a).localeCompare(item(b)))
    .join(',');
}

/** Updates the button for claiming the specialties of the cities. */
export function showSpecialties(button: UiButton): void {
  const areThere = LegionData.canTakeSpecialties();
  button.enabled = areThere;
  button.showRedPoint(areThere);
}

/** Resources that the legion's cities have produced since the player's last levy. */
export class LegionMapHarvest extends Page<'Legion/com_collection_main'> {
  private cities: CityCellData[] = [];

  /** `openLevels` opens the list of territory levels. Null where that list is in the same window. */
  constructor(openLevels: (() => void) | null = null) {
    super('Legion/com_collection_main');
    const { view } = this;
    view.getChild('list_content').setRenderer(this, this.drawCity);
    const levels = view.getChild('btn_lv_infor');
    levels.visible = !!openLevels;
    if (openLevels) levels.onClick(this, openLevels);
    view
      .getChild('com_item1')
      .getChild('btn_get')
      .onClick(this, () => LegionLogic.sendHarvest());
    view.getChild('btn_techan').onClick(this, () => LegionLogic.sendGetSpecialtyBox());
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    GameEventManager.on(E.LEGION_HARVEST_UPDATE, this, this.update);
    GameEventManager.on(E.LEGION_SPECIALTY_BOX_UPDATE, this, this.updateTime);
    GameEventManager.on(E.CITY_UPDATE, this, this.update);
    GameEventManager.on(E.CITY_UPDATE_ALL, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  private update(): void {
    const { view } = this;
    const text = TemplateReader.getLanguageById2;
    const level = LegionData.getNowTZlevel();
    const row = LegionData.getFCData(level);
    const next = LegionData.getFCData(level + 1);
    const block = view.getChild('com_item1');
    const dominate = CityData.getDominateNum();
    this.cities = [...CityData.inst.getAllCity().values()].filter(
      (city) => city.isMyLegion() && CityData.isNormalCity(city.m_nCityID),
    );
    view.setPage('c_state', this.cities.length ? 0 : 1);
    view.getChild('list_content').numItems = this.cities.length;
    view.getChild('text_title4').text = text(CITIES_TEXT, this.cities.length);
    view.setPage('c_max', next ? 0 : 1);
    view.getChild('text_title2').text = next ? text(NEXT_TEXT, dominate, next.exp) : '';
    const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID());
    const bonuses = ([1, 2, 3, 4] as const).map((job) => (fame?.[`LegionLevyPeace${job}`] ?? 0) / 100);
    view.getChild('text_member').text = text(BONUSES_TEXT, ...bonuses);
    block.setPage('c_infor', row ? 0 : 1);
    block.getChild('text_title').text = text(Text.TERRITORY_LEVEL, level);
    const first = LegionData.getFCData(1);
    if (!this.cities.length && first) fillRewards(view.getChild('list_item2'), bestFirst(first));
    if (!row) return;
    block.getChild('text_now').text = text(Text.DOMINION_GAINED, dominate);
    fillRewards(block.getChild('list_item1'), yieldOf(row));
    fillRewards(block.getChild('list_item2'), TemplateReader.getRateBoxItemArray(row.pro_reward)?.join(','));
    this.updateTime();
  }

  private updateTime(): void {
    showSpecialties(this.view.getChild('btn_techan'));
    this.view.getChild('text_techan').text = CityData.untilNewSpecialties();
    const block = this.view.getChild('com_item1');
    const passed = CharData.time - LegionData.HarvestTime;
    const leastSeconds = numberSetting(Setting.LOW_HOUR);
    const mostSeconds = numberSetting(Setting.MAX_HOUR);
    const isReady = passed >= leastSeconds;
    const button = block.getChild('btn_get');
    button.enabled = isReady;
    button.showRedPoint(isReady);
    block.getChild('text_time').text = isReady
      ? TemplateReader.getLanguageById2(
          passed >= mostSeconds ? FULL_TEXT : GATHERED_TEXT,
          Math.floor(Math.min(passed, mostSeconds) / HOUR),
        )
      : TemplateReader.getLanguageById2(READY_IN_TEXT, ComFunConfig.frameTime(Math.ceil(leastSeconds - passed)));
  }

  private drawCity(index: number, item: UiOf<'Legion/com_collection_main.list_content_item'>): void {
    const { m_nCityID, m_temCity, m_nSpecialtyItemID, m_nSpecialtyItemValue } = this.cities[index];
    ComSlot.setComSlot(item.getChild('com_specialty'), `3:${m_nSpecialtyItemID}:${m_nSpecialtyItemValue}`);
    item.getChild('lod_city').url = ResConfig.getCityIconByID(m_nCityID, 'own');
    item.getChild('text_name').text = m_temCity?.name ?? '';
    item.getChild('text_time').text = TemplateReader.getLanguageById2(Text.DOMINION, m_temCity?.dominate);
  }
}
