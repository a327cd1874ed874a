import { HOUR } from '../../core/day';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { text } from '../../core/languageText';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { castlePicture } from '../legionNames';
import { bestFirst, findsOf, showSpecialties, showYield } from './territoryYield';

const NEXT_TEXT = 601761;
const CITIES_TEXT = 601007;
const GATHERED_TEXT = 601755;
const READY_IN_TEXT = 601763;
const FULL_TEXT = 601764;
const BONUSES_TEXT = 601843;

/**
 * The levy: resources that the legion's cities have produced since the player took his last one. He can take it when
 * enough time has passed. Each city gives the legion dominion points, whose sum decides its territory level. The table
 * has the resources of each territory level, and the player's post in the legion adds a bonus. Apart from the levy, the
 * cities have specialties, which he can claim once a day.
 */
export class LegionMapHarvest extends Page<'Legion/com_collection_main'> {
  private cities: CityCellData[] = [];

  /** `openLevels` opens the list of territory levels. Null where that list is in the same window. */
  constructor(openLevels: (() => void) | null = null) {
    super('Legion/com_collection_main');
    const { view } = this;
    view.getChild('list_content').setRenderer(this, this.drawCity);
    const levelsButton = view.getChild('btn_lv_infor');
    levelsButton.visible = !!openLevels;
    if (openLevels) levelsButton.onClick(this, openLevels);
    view
      .getChild('com_item1')
      .getChild('btn_get')
      .onClick(this, () => LegionLogic.sendHarvest());
    view.getChild('btn_techan').onClick(this, () => LegionLogic.sendGetSpecialtyBox());
  }

  /** Shows the levy. The cities may change while the page is open, and the levy grows every hour. */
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

  /** Lists the legion's cities, and shows what the player can levy from them. */
  private update(): void {
    const { view } = this;
    this.cities = [...CityData.inst.getAllCity().values()].filter(
      (city) => city.isMyLegion() && CityData.isNormalCity(city.m_nCityID),
    );
    const hasCities = this.cities.length > 0;
    view.setPage('c_state', !hasCities);
    view.getChild('list_content').numItems = this.cities.length;
    view.getChild('text_title4').text = text(CITIES_TEXT, this.cities.length);
    // By how many percent each post in the legion, from the leader to the member, increases the levy.
    const fame = TemplateReader.getTemplateById(TemplateReader.FACTION_FAME, CityData.getFameID());
    const percentages = ([1, 2, 3, 4] as const).map((post) => (fame?.[`LegionLevyPeace${post}`] ?? 0) / 100);
    view.getChild('text_member').text = text(BONUSES_TEXT, ...percentages);

    const firstLevel = LegionData.getFCData(1);
    // A legion without cities sees what the first one would bring.
    if (!hasCities && firstLevel) fillRewards(view.getChild('list_item2'), bestFirst(firstLevel));

    // The legion's territory level with its rewards, and the dominion points that the next level needs.
    const level = LegionData.getNowTZlevel();
    const row = LegionData.getFCData(level);
    const nextRow = LegionData.getFCData(level + 1);
    const dominion = CityData.getDominateNum();
    const levelView = view.getChild('com_item1');
    const isHighestLevel = !nextRow;
    view.setPage('c_max', isHighestLevel);
    view.getChild('text_title2').text = nextRow ? text(NEXT_TEXT, dominion, nextRow.exp) : '';
    const hasNoLevel = !row;
    levelView.setPage('c_infor', hasNoLevel);
    levelView.getChild('text_title').text = text(Text.TERRITORY_LEVEL, level);
    // With too few dominion points for level 1, there is nothing to levy.
    if (!row) return;
    levelView.getChild('text_now').text = text(Text.DOMINION_GAINED, dominion);
    showYield(levelView.getChild('list_item1'), row);
    fillRewards(levelView.getChild('list_item2'), findsOf(row)?.join(','));
    this.updateTime();
  }

  /**
   * Shows the hours for which the player can levy resources. The levy needs a least time since the last one, and stops
   * growing after the longest time.
   */
  private updateTime(): void {
    showSpecialties(this.view.getChild('btn_techan'));
    this.view.getChild('text_techan').text = CityData.untilNewSpecialties();

    const levelView = this.view.getChild('com_item1');
    const secondsPassed = CharData.time - LegionData.HarvestTime;
    const secondsToWait = numberSetting(Setting.LOW_HOUR) - secondsPassed;
    const isReady = secondsToWait <= 0;
    const levyButton = levelView.getChild('btn_get');
    levyButton.enabled = isReady;
    levyButton.showRedPoint(isReady);
    levelView.getChild('text_time').text = isReady
      ? gatheredHours(secondsPassed)
      : text(READY_IN_TEXT, ComFunConfig.frameTime(Math.ceil(secondsToWait)));
  }

  /** Shows a city of the legion with its specialty and its dominion points. */
  private drawCity(index: number, item: UiOf<'Legion/com_collection_main.list_content_item'>): void {
    const { m_temCity, m_nSpecialtyItemID, m_nSpecialtyItemValue } = this.cities[index];
    ComSlot.setComSlot(
      item.getChild('com_specialty'),
      `${ComSlot.ITEM}:${m_nSpecialtyItemID}:${m_nSpecialtyItemValue}`,
    );
    item.getChild('lod_city').url = castlePicture(this.cities[index]);
    item.getChild('text_name').text = m_temCity?.name ?? '';
    item.getChild('text_time').text = text(Text.DOMINION, m_temCity?.dominate);
  }
}

/** Text for the full hours since the last levy. The levy stops growing after the longest time, `MAX_HOUR`. */
function gatheredHours(secondsPassed: number): string {
  const mostSeconds = numberSetting(Setting.MAX_HOUR);
  const hours = Math.floor(Math.min(secondsPassed, mostSeconds) / HOUR);
  const isFull = secondsPassed >= mostSeconds;
  return text(isFull ? FULL_TEXT : GATHERED_TEXT, hours);
}
