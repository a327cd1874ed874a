import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import { toWarOf } from '../groupPlaces';

/** Cities that need the player. The values are the indexes of their lists in `CityData.isNoIgnoreFire`. */
enum Cities {
  RALLIED,
  DECLARED_WAR,
  THREATENED,
}
const TEXTS: Readonly<Record<Cities, { title: TextId; notice: TextId; advice: TextId }>> = {
  [Cities.RALLIED]: { title: 503080, notice: 503083, advice: 503086 },
  [Cities.DECLARED_WAR]: { title: 503081, notice: 503084, advice: 503087 },
  [Cities.THREATENED]: { title: 503082, notice: 503085, advice: 503088 },
};
/** Names of the cities' grades; the index is the grade. */
const GRADES: readonly TextId[] = [0, 501121, 501122, 501123, 501152];
const YIELDS_TEXT = 501132;
const NPCS_AND_PLAYERS_TEXT = 105645;
/** Pages of the controller `c_state` in the row of a city: which marks it has. */
enum Mark {
  RALLY,
  WAR,
  RALLY_AND_WAR,
}

/**
 * Window with cities that need the player: his legion has called him to the city, has declared war on it, or must
 * defend it. `upDate` draws the list after each change of the cities. The armies at the selected city are loaded
 * separately: `armiesCome` shows them.
 */
export class ComConverge extends QF_Window<'MainInterface/com_converge'> {
  /** Which kind of cities the window lists: one of `Cities`. */
  private m_nShowType = 0;
  /** The listed cities. */
  private FireCityInfoArr: CityCellData[] = [];
  /** Armies at the selected city. */
  private m_msgCityWarArmy: Reply<'ProtoCityWar_CityWarArmyListReq'> | null = null;

  constructor() {
    super('MainInterface/com_converge');
    const { view } = this;
    const list = view.getChild('lst_tab');
    list.setRenderer(this, this.drawCity);
    list.on('clickitem', this, this.chooseCity);
    view.getChild('btn_response').onClick(this, this.goThere);
    view.getChild('btn_ignore').onClick(this, this.ignore);
    view.getChild('btn_hangup').onClick(this, this.closeInterface);
  }

  /** Shows the cities that need the player. `record.tab`: one of `Cities`. */
  override onDisplay(record: ComPublicData | null): boolean {
    super.onDisplay(record);
    this.m_nShowType = Number(record?.tab) || 0;
    this.m_msgCityWarArmy = null;
    this.upDate();
    for (const type of [GameEventType.CITY_UPDATE, GameEventType.CITY_UPDATE_ALL])
      GameEventManager.on(type, this, this.upDate);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    GameEventManager.on(GameEventType.CITY_WAR_ARMY_INFO, this, this.armiesCome);
    if (!this.FireCityInfoArr.length) return true;
    this.view.getChild('lst_tab').selectedIndex = 0;
    // Shows the first city, and requests the armies there.
    this.chooseCity();
    // Loads the current state of their wars.
    for (const { m_nCityID } of this.FireCityInfoArr) CityWarLogic.sendCityWarGetOneCityInfo(m_nCityID);
    return true;
  }

  private get city(): CityCellData | undefined {
    return this.FireCityInfoArr[this.view.getChild('lst_tab').selectedIndex];
  }

  /** Draws the list again after a change of the cities. The player keeps his selection if the city is still there. */
  upDate(): void {
    const { view } = this;
    // Why these cities need the player, and what he can do.
    const { title, notice, advice } = TEXTS[this.m_nShowType as Cities];
    this.setTitle({ nLanguageID: title });
    view.getChild('text_notice').text = TemplateReader.getLanguageById(notice);
    view.getChild('text_describe').text = TemplateReader.getLanguageById(advice);

    const list = view.getChild('lst_tab');
    const selectedCityId = this.city?.m_nCityID;
    const selectedIndex = Math.max(list.selectedIndex, 0);
    // One list for each reason, in the order of `Cities`.
    const citiesByReason = CityData.inst.isNoIgnoreFire();
    const cities = citiesByReason[this.m_nShowType];
    this.FireCityInfoArr = cities;
    list.numItems = cities.length;
    const isEmpty = !cities.length;
    view.setPage('c_null', isEmpty);
    if (isEmpty) return;

    // If the selected city has disappeared, the city that has taken its place in the list is selected.
    const newIndex = cities.findIndex(({ m_nCityID }) => m_nCityID === selectedCityId);
    list.selectedIndex = newIndex >= 0 ? newIndex : Math.min(selectedIndex, cities.length - 1);
    const { m_nCityID: newCityId } = cities[list.selectedIndex];
    // The loaded armies belong to the previous city.
    if (newCityId !== selectedCityId) this.m_msgCityWarArmy = null;
    // The armies may have changed too.
    CityWarLogic.getCityArmyListReq(newCityId, this);
    this.showCity();
  }

  private drawCity(index: number, row: UiButton<'MainInterface/com_converge.lst_tab_item'>): void {
    const city = this.FireCityInfoArr[index];
    row.title = city.m_temCity?.name ?? '';
    const rallyMark = city.isAttack() ? Mark.RALLY_AND_WAR : Mark.RALLY;
    row.setPage('c_state', city.isFire() ? rallyMark : Mark.WAR);
  }

  private chooseCity(): void {
    this.m_msgCityWarArmy = null;
    if (this.city) CityWarLogic.getCityArmyListReq(this.city.m_nCityID, this);
    this.showCity();
  }

  private armiesCome(armies: Reply<'ProtoCityWar_CityWarArmyListReq'>, cityId: number): void {
    if (cityId !== this.city?.m_nCityID) return;
    this.m_msgCityWarArmy = armies;
    this.showCity();
  }

  /** Shows the grade of the selected city, the groups on both sides once they are loaded, and the countdown. */
  private showCity(): void {
    const { view, city, m_msgCityWarArmy: armies } = this;
    if (!city) return;
    view.getChild('text_nameProduct').text = TemplateReader.getLanguageById(YIELDS_TEXT);
    const grade = GRADES[city.m_temCity?.cityType ?? 0];
    if (grade) view.getChild('text_cityLv').text = TemplateReader.getLanguageById(grade);
    view.getChild('text_numNpc').text = view.getChild('text_numAtk').text = '';
    if (armies) {
      const { atkNpcNum, atkGroupsInfo, defNpcNum, defGroupsInfo } = armies;
      view.getChild('text_numAtk').text = String(atkNpcNum + atkGroupsInfo.length);
      view.getChild('text_numNpc').text = defGroupsInfo.length
        ? TemplateReader.getLanguageById2(NPCS_AND_PLAYERS_TEXT, defNpcNum, defGroupsInfo.length)
        : String(defNpcNum);
    }
    this.countDown();
  }

  /** Shows the time until the battle, if war has been declared on the city. */
  private countDown(): void {
    const { city } = this;
    const secondsLeft = city?.m_nState === CityState.DECLARED ? Math.ceil(city.m_nStateParam - CharData.time) : 0;
    this.view.getChild('text_time').text =
      secondsLeft > 0 ? TemplateReader.getLanguageById2(Text.BATTLE_IN, ComFunConfig.frameTime(secondsLeft)) : '';
  }

  private goThere(): void {
    const { city } = this;
    if (!city) return;
    this.closeInterface();
    toWarOf(city.m_nCityID);
  }

  /**
   * Removes the listed cities from this window and from the main screen. A city returns after its war, or when the legion
   * calls its members there again.
   */
  private ignore(): void {
    for (const city of this.FireCityInfoArr) city.m_ignoreFire = true;
    GameEventManager.event(GameEventType.CITY_UPDATE_ALL);
    this.closeInterface();
  }
}
