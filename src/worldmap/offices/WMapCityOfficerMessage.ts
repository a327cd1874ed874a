import { HOUR } from '../../core/day';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { OfficeAction } from '../seatRules';
import { buffOf, incomeOf, type Post, postIn, seatIn, showIncome } from './officeRules';
import { type Defence, type Defender, readDefence } from './teams';
import type { WMapCityOfficerMessageData } from './WMapCityOfficerMessageData';

const TITLE_TEXT = 503127;
const FATIGUE_TEXT = 503103;
const HELD_TEXT = 503090;
const FIRST_TEAM_TEXT = 503104;
const POWER_TEXT = 503111;
const HIDDEN_TEXT = 503132;
const LEAVE_FIRST_TEXT = 503109;
const PROTECTION_TEXT = 9900234;
const CHALLENGE_TEXT = 503148;
const LEAVE_TEXT = 503149;
/** States of the UI controller `c_personal`: who holds the office. */
const OTHER = 0;
const OWN = 1;
const OWN_STRONG = 2;
const CITY = 3;
/** States of the UI controller `is_show`, for each hero of the defending teams. */
const SHOWN = 0;
const UNKNOWN = 3;
/** States of the UI controller `c_cd`: how long the player must wait for the next challenge. */
const RESTED = 0;
const SOON = 1;
const TOO_EARLY = 2;
const TIP_SIZE = 2;

/**
 * Window of one office, with its holder and the teams that defend it. The player can challenge the holder, or leave his
 * own office.
 */
export class WMapCityOfficerMessage extends QF_Window<'WolrdMap/WMapCityOfficerMessage'> {
  private CityId = 0;
  private CityIndex = 0;
  private CityTm!: RowOf<typeof TemplateReader.CITY>;
  private OfficerTm!: Post;
  private teams: Defence[] = [];
  private health = new Map<number, number>();
  private holderPage = OTHER;
  private rest = RESTED;

  constructor() {
    super('WolrdMap/WMapCityOfficerMessage');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawTeam);
    view.getChild('btn_add').onClick(this, this.challengeOrLeave);
    view.getChild('btn_protect').onClick(this, this.explainBuff);
  }

  override onDisplay(record: WMapCityOfficerMessageData): boolean {
    const { cityId, index } = record.isBack() ? { cityId: this.CityId, index: this.CityIndex } : record;
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    const post = postIn(cityId, index);
    if (!city || !post || !seatIn(cityId, index)) return false;
    super.onDisplay(record);
    this.CityId = cityId;
    this.CityIndex = index;
    this.CityTm = city;
    this.OfficerTm = post;
    CityLogic.sendCityPosCommon(OfficeAction.LOOK, cityId, index);
    this.upData();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
    GameEventManager.onMsg(Proto.API.ProtoCityPos_CityPosCommonReq, this, this.onOfficeReply);
    return true;
  }

  private onOfficeReply({ type, cityId, index }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type === OfficeAction.SEAT_CHANGED && cityId === this.CityId && index === this.CityIndex)
      CityLogic.sendCityPosCommon(OfficeAction.LOOK, cityId, index);
    this.upData();
  }

  /** The office with the teams that defend it; undefined until the server has sent it. */
  private get details() {
    return CityData.inst.CityInfos[this.CityId - 1]?.[this.CityIndex];
  }

  private upData(): void {
    const { view, CityTm, OfficerTm, details } = this;
    const seat = seatIn(this.CityId, this.CityIndex);
    if (this.m_strTitle)
      this.m_strTitle.text = TemplateReader.getLanguageById2(TITLE_TEXT, CityTm.name, OfficerTm.name, OfficerTm.name2);
    showIncome(view.getChild('lst_output'), incomeOf(this.CityId, OfficerTm));
    view.getChild('lod_icon').url = ResConfig.getIconAPosition(OfficerTm.image);
    view.getChild('text_name').text = seat?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_head'), seat?.iconStr);
    view.getChild('text_fatigue').text = details
      ? TemplateReader.getLanguageById2(FATIGUE_TEXT, Math.round(details.pl / 100))
      : '';
    this.health = CityData.heroHpStrToInfo(details?.heroHpStr ?? '');
    this.teams = readDefence(details?.initHeroStr ?? '');
    view.getChild('lst_team').numItems = this.teams.length;
    this.showTimes();
  }

  private showTimes(): void {
    const { view, details } = this;
    const { time } = CharData;
    const seat = seatIn(this.CityId, this.CityIndex);
    const buff = buffOf(seat);
    this.holderPage = num(seat?.playerUid) !== CharData.playerUid ? OTHER : buff ? OWN_STRONG : OWN;
    if (details?.fake === 1) this.holderPage = CITY;
    view.setPage('c_personal', this.holderPage);
    if (details)
      view.getChild('text_tiem').text = TemplateReader.getLanguageById2(
        HELD_TEXT,
        ComFunConfig.frameTime(Math.max(0, time - num(details.ownTime) / 1000)),
        this.OfficerTm.time / HOUR,
      );
    if (buff)
      view.getChild('text_buff').text = `${this.buffName(buff.id)} ${ComFunConfig.frameTimeFM(buff.end - time)}`;
    const secondsLeft = num(CityData.inst.PlayerPosInfo.cdEndTime) - time;
    const allowed = Number(TemplateReader.getGameConfig(Setting.OFFICE_BREAKS).split(',')[2]);
    this.rest = secondsLeft > allowed ? TOO_EARLY : secondsLeft > 0 ? SOON : RESTED;
    view.setPage('c_cd', this.rest);
    view.getChild('text_cdtime').text = TemplateReader.getLanguageById2(
      Text.NEXT_CHALLENGE_IN,
      TimeUtil.getDateTimeStr(Math.max(0, secondsLeft), 'ms'),
    );
    view.getChild('btn_add').getChild('title').text = TemplateReader.getLanguageById(
      this.isOwn ? LEAVE_TEXT : CHALLENGE_TEXT,
    );
  }

  private get isOwn(): boolean {
    return this.holderPage === OWN || this.holderPage === OWN_STRONG;
  }

  private buffName(id: number): string {
    return TemplateReader.getTemplateById(TemplateReader.HBUFF, id)?.name ?? '';
  }

  private drawTeam(index: number, item: UiOf<'WolrdMap/WMapCityOfficerMessage.lst_team_item'>): void {
    const { heroes, power } = this.teams[index];
    const isHidden = this.details?.fake !== 1 && !this.isHoldersOwn && index >= this.OfficerTm.teamhide;
    item.getChild('title').text = TemplateReader.getLanguageById((FIRST_TEAM_TEXT + index) as TextId);
    item.getChild('text_power').text = isHidden
      ? TemplateReader.getLanguageById(HIDDEN_TEXT)
      : TemplateReader.getLanguageById2(POWER_TEXT, ComFunConfig.frameValue2(power));
    const list = item.getChild('lst_hero');
    list.itemRenderer = (place: number, slot: UiOf<'WolrdMap/office_hero'>) =>
      this.drawHero(heroes[place], slot, isHidden);
    list.numItems = heroes.length;
  }

  private get isHoldersOwn(): boolean {
    return num(this.details?.playerUid) === CharData.playerUid;
  }

  private drawHero(hero: Defender, slot: UiOf<'WolrdMap/office_hero'>, isHidden: boolean): void {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, hero.heroId);
    slot.setPage('is_show', isHidden ? UNKNOWN : SHOWN);
    slot.setPage('c_dead', !isHidden && this.health.get(hero.key) === 0);
    slot.getChild('text_num').text = String(hero.lv);
    slot.getChild('com_star').setPage('c_star', hero.star);
    slot.getChild('com_star').getChild('title').text = String(hero.star);
    slot.getChild('lod_head').url = isHidden ? '' : ResConfig.getHeroHeadUrl(hero.heroId);
    slot.getChild('lod_bg').url = isHidden
      ? ComSlot.ICON_BG[0]
      : ComSlot.ICON_BG[(hero.heroQuality || row?.potential || 0) + 1];
    slot.getChild('lod_country').url = HeroData.getCountry(row?.country ?? 0, true).icon;
  }

  private challengeOrLeave(): void {
    if (CityData.isOfficerFreeTime()) {
      prompt(Text.POSTS_REST);
      return;
    }
    if (this.isOwn) {
      CityLogic.sendCityPosCommon(OfficeAction.LEAVE);
      return;
    }
    if (this.rest === TOO_EARLY) {
      prompt(Text.TEAMS_MUST_REST);
      return;
    }
    const ownOffice = CityData.inst.getMyOfficerInfo();
    if (!ownOffice) {
      this.chooseTeams();
      return;
    }
    const city = cityName(ownOffice.cityId);
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(
        LEAVE_FIRST_TEXT,
        city,
        postIn(ownOffice.cityId, ownOffice.index)?.name ?? '',
      ),
      okHandler: Callback.of(null, () => {
        // The player can only leave an office that he still holds: another player may have taken it in the meantime.
        if (CityData.inst.getMyOfficerInfo()) CityLogic.sendCityPosCommon(OfficeAction.LEAVE);
        this.chooseTeams();
      }),
    });
  }

  private chooseTeams(): void {
    const { CityTm, OfficerTm, CityIndex } = this;
    openPanel(P.COMMON_BATTLE_TEAM, { CityTm, OfficerTm, CityIndex, BatleType: BattleType.COMBAT_TYPE_OFFICER });
  }

  private explainBuff(): void {
    const text = () => {
      const buff = this.isOwn ? buffOf(seatIn(this.CityId, this.CityIndex)) : null;
      const name = buff && this.buffName(buff.id);
      return (
        name &&
        TemplateReader.getLanguageById2(PROTECTION_TEXT, name, ComFunConfig.frameTimeFM(buff.end - CharData.time))
      );
    };
    const str = text();
    if (!str) return;
    openPanel(P.COMMON_DESCRIPTIONWINDOW, { str, SizeType: TIP_SIZE, button: this.view.getChild('btn_protect') });
    timer.loop(500, this, this.renewTip, [text]);
  }

  private renewTip(text: () => string | null): void {
    const { PanelManage } = ManageBasis;
    const isOpen = PanelManage.IsPanelShow(P.COMMON_DESCRIPTIONWINDOW);
    const str = text();
    if (isOpen && str) {
      PanelManage.getPanelById(P.COMMON_DESCRIPTIONWINDOW)?.fillTip(str);
      return;
    }
    timer.clear(this, this.renewTip);
    if (isOpen) PanelManage.hidePanel(P.COMMON_DESCRIPTIONWINDOW);
  }
}
