import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { showChallengeButton } from '../../pve/challengeTasks/challengeButton';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { OfficeAction, Income } from '../seatRules';
import { WorldMapData } from '../WorldMapData';
import { bonusesOf } from './bonuses';
import { drawCity } from './cityRow';
import { incomeOf, shortCount, showIncome, showPay } from './officePay';
import { officeTemplate } from './offices';
import { cityToShow } from './cityToShow';
import { waitingPay } from './waitingPay';

type CityRow = RowOf<typeof TemplateReader.CITY>;
type OfficeButton = UiOf<'WolrdMap/office_seat'>;

const HELP_TEXT = 9900231;
const OFFICERS_OF_TEXT = 503117;
const TERM_LEFT_TEXT = 503099;
const LEGION_FIRST_TEXT = 1106094;
const OFFICE_NUMBERS = [1, 2, 3, 4, 5, 6] as const;
/** The waiting pay comes from several sources, so its rows look like the ordinary pay: without an icon for the source. */
const NO_SOURCE_ICON = Income.SEAT;

/** Pages of the controller `c_personal` of an office. */
enum Holder {
  OTHER,
  OWN,
  /** The player has taken the office only recently, so that it is still protected. */
  OWN_PROTECTED,
}

/**
 * Window with the offices of a city, and with the pay of the player's own office. An office is an official post that players
 * win from each other. Its table row (`officeTemplate`) says what it is called and what it pays.
 *
 * `setTabItem` shows a city. A tap on an office opens `WMapCityOfficerMessage`, in which the player can challenge its
 * holder.
 */
export class WMapCityOfficer extends QF_Dialog<'WolrdMap/WMapCityOfficer'> {
  /** The city that the window shows. */
  private city: CityRow | null = null;
  private readonly officeButtons: OfficeButton[];

  constructor() {
    super('WolrdMap/WMapCityOfficer');
    const { view } = this;
    this.officeButtons = OFFICE_NUMBERS.map((number) => view.getChild(`com_cityofficer${number}`));
    this.officeButtons.forEach((button, index) => button.onClick(this, this.openOffice, [index]));
    const cities = view.getChild('lst_tab');
    cities.setVirtual();
    cities.setRenderer(this, (index: number, item: UiOf<'WolrdMap/row_office_city'>) => {
      drawCity(index + 1, item);
      item.offClick(this, this.setTabItem).onClick(this, this.setTabItem, [index + 1, false]);
    });

    // The player's own office.
    const ownPanel = view.getChild('btn_personal');
    ownPanel.getChild('btn_add').onClick(this, () => CityLogic.sendCityPosCommon(OfficeAction.COLLECT));
    ownPanel.getChild('btn_jump').onClick(this, () => {
      const office = CityData.inst.getMyOfficerInfo();
      if (office) this.setTabItem(office.cityId);
    });

    // Other windows about offices.
    view.getChild('btn_shop').onClick(this, () => openPanel(P.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_OFFICER }));
    view
      .getChild('btn_report')
      .onClick(this, () =>
        openPanel(P.GODOFWAR_REPORT, { param: 'cityofficer', ext: CityData.inst.PlayerPosInfo.batReports }),
      );
    view
      .getChild('btn_team')
      .onClick(this, () => openPanel(P.COMMON_BATTLE_TEAM, { BatleType: BattleType.COMBAT_TYPE_OFFICER }));
    view.getChild('btn_tab').onClick(this, () => openPanel(P.MAP_CITY_OFFICER_TAB));
    view.getChild('btn_legioncity').onClick(this, () => {
      // With `tab`, the window lists only cities of the player's legion.
      if (LegionData.isHaveLegion()) openPanel(P.MAP_CITY_OFFICER_TAB, { tab: 1 });
      else prompt(LEGION_FIRST_TEXT);
    });
    view.getChild('btn_reputation').onClick(this, () => {
      this.closeInterface();
      openPanel(P.MAP_REPUTATION_MAIN);
    });
  }

  /** The button that collects the pay. The collected items fly from there (`animatePay`). */
  get m_Add(): UiComponent {
    return this.view.getChild('btn_personal').getChild('btn_add');
  }

  /** The button of an office, to which the tutorial points. */
  getComcityofficer(index: number): OfficeButton {
    return this.officeButtons[index];
  }

  /** Opens at the city `record.tab`, otherwise at that of the player's own office, or at the best one for him. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    // After a return, the window shows the same city as before.
    const cityId = record?.isBack() ? (this.city?.id ?? 0) : record?.tab || cityToShow();
    if (!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('lst_tab').numItems = WorldMapData.getMaxCityClearanceId();
    this.setTabItem(cityId);
    showChallengeButton(this, view.getChild('btn_challenge'), FunctionManageIdx.MAP_OFFICER);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showOffices);
    GameEventManager.on(E.OFFICER_REPORT_REDP_UPDATE, this, this.updata);
    GameEventManager.onMsg(Proto.API.ProtoCityPos_CityPosCommonReq, this, () => this.updata());
    return true;
  }

  protected override belongingsChanged(): void {
    this.updata();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Shows the offices of a city. `scroll` is false after a tap on the city, which is already visible in the list. */
  setTabItem(cityId: number, scroll = true): void {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city) return;
    this.city = city;
    const list = this.view.getChild('lst_tab');
    const isInList = cityId <= list.numItems;
    if (scroll && isInList) {
      list.selectedIndex = cityId - 1;
      list.scrollToView(cityId - 1);
    }
    this.updata();
  }

  /** Draws the whole window, also after an office, the player's pay or his reports have changed. */
  private updata(): void {
    const { view, city } = this;
    if (!city) return;
    if (this.m_strTitle) this.m_strTitle.text = TemplateReader.getLanguageById2(OFFICERS_OF_TEXT, city.name);
    // Red dots show unread reports, and that the player can rise to a higher rank.
    view.getChild('btn_report').showRedPoint(CityData.inst.IsShowOfficerReportRedp());
    view.getChild('btn_reputation').showRedPoint(CityData.inst.isShowCityOfficerLevelRed());
    const isOwnOfficeHere = CityData.inst.getMyOfficerInfo()?.cityId === city.id;
    view.getChild('btn_personal').getChild('btn_jump').visible = !isOwnOfficeHere;
    view.getChild('lst_tab').refreshVirtualList();

    // Icons of the bonuses that the city gives to its officers. A tap on one opens their explanation.
    const cityBonuses = bonusesOf(city.id);
    const bonusList = view.getChild('lst_buff');
    bonusList.itemRenderer = (index: number, item: UiOf<'WolrdMap/office_bonus'>) => {
      item.setPage('c_buff', cityBonuses[index]);
      item.getChild('text_country').text = HeroData.getCountry(city.cid).text;
      item.offAll(this);
      item.onClick(this, () => openPanel(P.MAP_CITY_OFFICER_BUFF, { tab: city.id }));
    };
    bonusList.numItems = cityBonuses.length;
    this.showOffices();
  }

  /** Called each second, because protection, closing hours and pay depend on the time. */
  private showOffices(): void {
    this.showOfficesOfCity();
    this.showOwnOffice();
  }

  /** Shows the offices of the city with their holders. */
  private showOfficesOfCity(): void {
    const cityId = this.city?.id ?? 0;
    const cityOffices = CityData.inst.CitySimpleInfos[cityId - 1];
    const areOfficesClosed = CityData.isOfficerFreeTime();
    this.officeButtons.forEach((button, index) => {
      const office = cityOffices?.units[index];
      const template = officeTemplate(cityId, index);
      // An office is hidden until the server has sent its holder, because a tap on it would do nothing.
      button.visible = !!office && !!template;
      if (!office || !template) return;
      button.getChild('lod_icon').url = ResConfig.getIconAPosition(template.image);
      button.getChild('title').text = template.name;
      button.getChild('text_name').text = office.name;
      PlayerHeadFrameLogic.showHeadOf(button.getChild('com_head'), office.iconStr);
      // `grace`: id of the additional pay that all offices of a favoured city bring; 0 in other cities.
      const hasMorePay = !!cityOffices.grace;
      button.setPage('c_specialty', hasMorePay);
      const isOwn = num(office.playerUid) === CharData.playerUid;
      const isProtected = CityData.inst.CityOfficerIdxIsBuff(cityId, index);
      const ownPage = isProtected ? Holder.OWN_PROTECTED : Holder.OWN;
      button.setPage('c_personal', isOwn ? ownPage : Holder.OTHER);
      // Page 1 shows a moon: no office can be taken now.
      button.setPage('c_war', areOfficesClosed);
    });
  }

  /**
   * Shows the player's own office with its pay per minute, how long he can still hold it, and the pay that waits for him.
   */
  private showOwnOffice(): void {
    const { inst } = CityData;
    const ownPanel = this.view.getChild('btn_personal');
    const ownOffice = inst.getMyOfficerInfo();
    ownPanel.setPage('c_data', !ownOffice);
    const canCollect = inst.isShowCollectionRed(CharData.time);
    ownPanel.getChild('btn_add').visible = canCollect;
    ownPanel.getChild('btn_add').setPage('c_red', canCollect);

    if (ownOffice) {
      const { cityId, index, cityPosUnit: office } = ownOffice;
      const template = officeTemplate(cityId, index);
      showIncome(ownPanel.getChild('lst_output1'), incomeOf(cityId, template));
      const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
      ownPanel.getChild('text_officer').text = `${city?.name ?? ''} ${template?.name ?? ''}`;
      const endOfTerm = num(office.ownTime) / 1000 + (template?.time ?? 0);
      const secondsLeft = Math.max(0, endOfTerm - CharData.time);
      ownPanel.getChild('text_time').text = TemplateReader.getLanguageById2(
        TERM_LEFT_TEXT,
        ComFunConfig.frameTime(secondsLeft),
      );
      ownPanel.getChild('icon').url = ResConfig.getCityIconByID(cityId);
    }

    const pay = waitingPay(ownOffice);
    const list = ownPanel.getChild('lst_output2');
    list.itemRenderer = (index: number, item: UiOf<'Common/row_officer_income'>) =>
      showPay(item, pay[index], NO_SOURCE_ICON, shortCount(pay[index]));
    list.numItems = pay.length;
    ownPanel.getChild('text_waiting').visible = pay.length > 0;
  }

  private openOffice(index: number): void {
    openPanel(P.MAP_CITY_OFFICER_MESSAGE, { cityId: this.city?.id ?? 0, index }, thenGuideDone());
  }
}
