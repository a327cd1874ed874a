import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { MINUTE } from '../../core/day';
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
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { PlayerLogic } from '../../player/PlayerLogic';
import { Proto } from '../../proto/Proto';
import { showChallengeButton } from '../../pve/challengeTasks/challengeButton';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { OfficeAction, postsOf, postType } from '../seatRules';
import { WorldMapData } from '../WorldMapData';
import { Bonus, bonusesOf } from './bonuses';
import { drawCity } from './cityRow';
import { incomeOf, postIn, shortCount, showIncome, showPay } from './officeRules';

type CityRow = RowOf<typeof TemplateReader.CITY>;
type SeatCom = UiOf<'WolrdMap/office_seat'>;

const HELP_TEXT = 9900231;
const OFFICERS_OF_TEXT = 503117;
const TERM_LEFT_TEXT = 503099;
const LEGION_FIRST_TEXT = 1106094;
const SEATS = [1, 2, 3, 4, 5, 6] as const;
const POSTS_WON_COUNTER = 136;
const GRADES = 3;
const TYPES = 9;
const WATCHMAN = 9;

/** Best type of office that the player has ever won: 1 is the best, and `WATCHMAN` is returned if he has won none. */
function bestType(): number {
  for (let type = 1; type <= TYPES; type++)
    for (let grade = 1; grade <= GRADES; grade++)
      if (PlayerLogic.getAccumulateVal(POSTS_WON_COUNTER, 100 * grade + type) > 0) return type;
  return WATCHMAN;
}

/** City of the player's own office, or else a cleared city with an office of the best type that he has ever won. */
function cityToShow(): number {
  const ownOffice = CityData.inst.getMyOfficerInfo();
  if (ownOffice) return ownOffice.cityId;
  const type = bestType();
  const fitting = TemplateReader.getTemplateArray(TemplateReader.CITY).filter(
    (row) => postsOf(row).some((post) => postType(post) === type) && WorldMapData.getCityIsClearance(row.id),
  );
  const [best] = [...fitting].sort((a, b) => b.cityType - a.cityType);
  return best?.id ?? WorldMapData.getMaxCityClearanceId();
}

/** Window with the offices of a city, and with the pay of the player's own office. */
export class WMapCityOfficer extends QF_Dialog<'WolrdMap/WMapCityOfficer'> {
  private CityId = 0;
  private CityTm: CityRow | null = null;
  private readonly seats: SeatCom[];
  private bonuses: Bonus[] = [];

  constructor() {
    super('WolrdMap/WMapCityOfficer');
    const { view } = this;
    this.seats = SEATS.map((number) => view.getChild(`com_cityofficer${number}`));
    this.seats.forEach((seat, index) => seat.onClick(this, this.openSeat, [index]));
    const cities = view.getChild('lst_tab');
    cities.setVirtual();
    cities.setRenderer(this, (index: number, item: UiOf<'WolrdMap/row_office_city'>) => {
      drawCity(index + 1, item);
      item.offClick(this, this.setTabItem).onClick(this, this.setTabItem, [index + 1, false]);
    });
    view.getChild('lst_buff').setRenderer(this, this.drawBonus);
    const ownPanel = view.getChild('btn_personal');
    ownPanel.getChild('btn_add').onClick(this, () => CityLogic.sendCityPosCommon(OfficeAction.COLLECT));
    ownPanel.getChild('btn_jump').onClick(this, () => {
      const office = CityData.inst.getMyOfficerInfo();
      if (office) this.setTabItem(office.cityId);
    });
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
      if (LegionData.isHaveLegion()) openPanel(P.MAP_CITY_OFFICER_TAB, { tab: 1 });
      else prompt(LEGION_FIRST_TEXT);
    });
    view.getChild('btn_reputation').onClick(this, () => {
      this.closeInterface();
      openPanel(P.MAP_REPUTATION_MAIN);
    });
  }

  get m_Add(): UiComponent {
    return this.view.getChild('btn_personal').getChild('btn_add');
  }

  getComcityofficer(index: number): SeatCom {
    return this.seats[index];
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    const cityId = record?.isBack() ? this.CityId : record?.tab || cityToShow();
    if (!TemplateReader.getTemplateById(TemplateReader.CITY, cityId)) return false;
    super.onDisplay(record);
    const { view } = this;
    view.setPage('c_zw', CharData.isSmallGame());
    view.getChild('lst_tab').numItems = WorldMapData.getMaxCityClearanceId();
    this.setTabItem(cityId);
    showChallengeButton(this, view.getChild('btn_challenge'), FunctionManageIdx.MAP_OFFICER);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showSeats);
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

  setTabItem(cityId: number, scroll = true): void {
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!row) return;
    this.CityId = cityId;
    this.CityTm = row;
    const list = this.view.getChild('lst_tab');
    if (scroll && cityId <= list.numItems) {
      list.selectedIndex = cityId - 1;
      list.scrollToView(cityId - 1);
    }
    this.updata();
  }

  private updata(): void {
    const { view, CityId } = this;
    if (this.m_strTitle)
      this.m_strTitle.text = TemplateReader.getLanguageById2(OFFICERS_OF_TEXT, this.CityTm?.name ?? '');
    view.getChild('btn_report').showRedPoint(CityData.inst.IsShowOfficerReportRedp());
    view.getChild('btn_reputation').showRedPoint(CityData.inst.isShowCityOfficerLevelRed());
    const ownOffice = CityData.inst.getMyOfficerInfo();
    view.getChild('btn_personal').getChild('btn_jump').visible = ownOffice?.cityId !== CityId;
    view.getChild('lst_tab').refreshVirtualList();
    this.bonuses = bonusesOf(CityId);
    view.getChild('lst_buff').numItems = this.bonuses.length;
    this.showSeats();
  }

  private showSeats(): void {
    const city = CityData.inst.CitySimpleInfos[this.CityId - 1];
    const isRestTime = CityData.isOfficerFreeTime();
    this.seats.forEach((com, index) => {
      const seat = city?.units[index];
      const post = postIn(this.CityId, index);
      // An office is hidden until the server has sent its holder, because a tap on it would do nothing.
      com.visible = !!seat && !!post;
      if (!seat || !post) return;
      com.getChild('lod_icon').url = ResConfig.getIconAPosition(post.image);
      com.getChild('title').text = post.name;
      com.getChild('text_name').text = seat.name;
      PlayerHeadFrameLogic.showHeadOf(com.getChild('com_head'), seat.iconStr);
      const isOwn = num(seat.playerUid) === CharData.playerUid;
      com.setPage('c_specialty', city.grace ? 1 : 0);
      com.setPage('c_personal', !isOwn ? 0 : CityData.inst.CityOfficerIdxIsBuff(this.CityId, index) ? 2 : 1);
      com.setPage('c_war', isRestTime);
    });
    this.showOwnPost();
  }

  private drawBonus(index: number, item: UiOf<'WolrdMap/office_bonus'>): void {
    item.setPage('c_buff', this.bonuses[index]);
    item.getChild('text_country').text = HeroData.getCountry(this.CityTm?.cid ?? 0).text;
    item.offAll(this);
    item.onClick(this, () => openPanel(P.MAP_CITY_OFFICER_BUFF, { tab: this.CityId }));
  }

  private openSeat(index: number): void {
    openPanel(P.MAP_CITY_OFFICER_MESSAGE, { cityId: this.CityId, index }, thenGuideDone());
  }

  private showOwnPost(): void {
    const { inst } = CityData;
    const com = this.view.getChild('btn_personal');
    const ownOffice = inst.getMyOfficerInfo();
    const { time } = CharData;
    com.setPage('c_data', ownOffice ? 0 : 1);
    const canCollect = inst.isShowCollectionRed(time);
    com.getChild('btn_add').visible = canCollect;
    com.getChild('btn_add').setPage('c_red', canCollect);
    const waitingPay = new Map<string, number>();
    const add = (reward: string, times: number) => {
      const [, item, count] = reward.split(':');
      waitingPay.set(item, (waitingPay.get(item) ?? 0) + Number(count) * times);
    };
    if (ownOffice) {
      const post = postIn(ownOffice.cityId, ownOffice.index);
      const lines = incomeOf(ownOffice.cityId, post);
      const { ownTime, changeTime } = ownOffice.cityPosUnit;
      const minutes = Math.max(0, Math.floor((time - num(changeTime) / 1000) / MINUTE));
      for (const { reward } of lines) add(reward, minutes);
      showIncome(com.getChild('lst_output1'), lines);
      const city = TemplateReader.getTemplateById(TemplateReader.CITY, ownOffice.cityId);
      com.getChild('text_officer').text = `${city?.name ?? ''} ${post?.name ?? ''}`;
      const secondsLeft = Math.max(0, num(ownTime) / 1000 + (post?.time ?? 0) - time);
      com.getChild('text_time').text = TemplateReader.getLanguageById2(
        TERM_LEFT_TEXT,
        ComFunConfig.frameTime(secondsLeft),
      );
      com.getChild('icon').url = ResConfig.getCityIconByID(ownOffice.cityId);
    }
    // Pay that is left from earlier periods and offices is collected together with the current pay.
    for (const reward of splitList(inst.PlayerPosInfo.ownReward)) add(reward, 1);
    const sums = [...waitingPay].map(([item, count]) => `${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`);
    const list = com.getChild('lst_output2');
    list.itemRenderer = (index: number, item: UiOf<'Common/row_officer_income'>) =>
      showPay(item, sums[index], 0, shortCount(sums[index]));
    list.numItems = sums.length;
    com.getChild('text_waiting').visible = sums.length > 0;
  }
}
