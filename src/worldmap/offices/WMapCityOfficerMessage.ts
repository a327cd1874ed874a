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
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ExplanationForm } from '../../ui/widgets/DescriptionWindowData';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { OfficeAction } from '../seatRules';
import { incomeOf, showIncome } from './officePay';
import { buffOf, type Post, postIn, seatIn } from './officeRules';
import { type Defence, readDefence } from './teams';
import type { WMapCityOfficerMessageData } from './WMapCityOfficerMessageData';
import { drawDefender } from './drawDefender';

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
const MS_BETWEEN_TIP_UPDATES = 500;

/** Pages of the controller `c_personal`: who holds the office. */
enum Holder {
  OTHER,
  OWN,
  /** The player still has the defence bonus of a new holder. */
  OWN_STRONG,
  /** Guards of the city defend the office, because no player holds it. */
  CITY,
}

/** Pages of the controller `c_cd`: how long the player's teams must rest before his next challenge. */
enum Rest {
  NONE,
  /** The rest is so short that he can already fight again. */
  SHORT,
  TOO_LONG,
}

/**
 * Window of one office, with its holder and the teams that defend it. The player can challenge the holder, or leave his
 * own office.
 *
 * `onDisplay` requests the teams. `upData` draws the office when they arrive, and `showTimes` updates the countdowns.
 */
export class WMapCityOfficerMessage extends QF_Window<'WolrdMap/WMapCityOfficerMessage'> {
  /** The city of the office, and the number of the office there, from 0. */
  private CityId = 0;
  private CityIndex = 0;
  /** Table rows of the city and of the office. */
  private CityTm!: RowOf<typeof TemplateReader.CITY>;
  private OfficerTm!: Post;
  private teams: Defence[] = [];
  /** Health of wounded defenders, by the `key` of the hero. */
  private health = new Map<number, number>();

  constructor() {
    super('WolrdMap/WMapCityOfficerMessage');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawTeam);
    view.getChild('btn_add').onClick(this, this.challengeOrLeave);
    view.getChild('btn_protect').onClick(this, this.explainBuff);
  }

  /** Shows what is known of the office, and requests the rest from the server. */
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

  /** Shows the office with its pay, its holder and his teams. */
  private upData(): void {
    const { view, CityTm, OfficerTm, details } = this;
    const seat = seatIn(this.CityId, this.CityIndex);
    if (this.m_strTitle)
      this.m_strTitle.text = TemplateReader.getLanguageById2(TITLE_TEXT, CityTm.name, OfficerTm.name, OfficerTm.name2);
    showIncome(view.getChild('lst_output'), incomeOf(this.CityId, OfficerTm));
    view.getChild('lod_icon').url = ResConfig.getIconAPosition(OfficerTm.image);
    view.getChild('text_name').text = seat?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_head'), seat?.iconStr);
    // `pl` is the health that the defenders have lost on average, in hundredths of a percent.
    view.getChild('text_fatigue').text = details
      ? TemplateReader.getLanguageById2(FATIGUE_TEXT, Math.round(details.pl / 100))
      : '';
    this.health = CityData.heroHpStrToInfo(details?.heroHpStr ?? '');
    this.teams = readDefence(details?.initHeroStr ?? '');
    view.getChild('lst_team').numItems = this.teams.length;
    this.showTimes();
  }

  /** Shows everything that depends on the time. Called each second. */
  private showTimes(): void {
    const { view, details } = this;
    view.setPage('c_personal', this.heldBy);

    // How long the holder has had the office, and for how many hours he may keep it.
    if (details) {
      const secondsInOffice = Math.max(0, CharData.time - num(details.ownTime) / 1000);
      const hoursOfTerm = this.OfficerTm.time / HOUR;
      const timeText = ComFunConfig.frameTime(secondsInOffice);
      view.getChild('text_tiem').text = TemplateReader.getLanguageById2(HELD_TEXT, timeText, hoursOfTerm);
    }
    // How long the defence bonus of a new holder lasts.
    const buff = buffOf(seatIn(this.CityId, this.CityIndex));
    if (buff) {
      const timeLeft = ComFunConfig.frameTimeFM(buff.end - CharData.time);
      view.getChild('text_buff').text = `${this.buffName(buff.id)} ${timeLeft}`;
    }

    // How long the player's teams must rest after their last challenges.
    const { secondsToRest } = this;
    const restPage = secondsToRest > longestAllowedRest() ? Rest.TOO_LONG : Rest.SHORT;
    view.setPage('c_cd', secondsToRest > 0 ? restPage : Rest.NONE);
    view.getChild('text_cdtime').text = TemplateReader.getLanguageById2(
      Text.NEXT_CHALLENGE_IN,
      TimeUtil.getTimeStr(secondsToRest, 'ms', false),
    );

    // The player may have lost or won the office since the last second.
    view.getChild('btn_add').getChild('title').text = TemplateReader.getLanguageById(
      this.isOwn ? LEAVE_TEXT : CHALLENGE_TEXT,
    );
  }

  private get heldBy(): Holder {
    if (this.details?.fake === 1) return Holder.CITY;
    const seat = seatIn(this.CityId, this.CityIndex);
    const isOwn = num(seat?.playerUid) === CharData.playerUid;
    if (!isOwn) return Holder.OTHER;
    return buffOf(seat) ? Holder.OWN_STRONG : Holder.OWN;
  }

  private get isOwn(): boolean {
    return this.heldBy === Holder.OWN || this.heldBy === Holder.OWN_STRONG;
  }

  /** How long the player's teams must still rest after their last challenges. */
  private get secondsToRest(): number {
    return num(CityData.inst.PlayerPosInfo.cdEndTime) - CharData.time;
  }

  private buffName(id: number): string {
    return TemplateReader.getTemplateById(TemplateReader.HBUFF, id)?.name ?? '';
  }

  /** Draws a defending team. Of another player, only the first `teamhide` teams are visible. */
  private drawTeam(index: number, item: UiOf<'WolrdMap/WMapCityOfficerMessage.lst_team_item'>): void {
    const { heroes, power } = this.teams[index];
    // `fake` is 1 while no player holds the office, so that guards defend it.
    const isHeldByOther = this.details?.fake !== 1 && num(this.details?.playerUid) !== CharData.playerUid;
    const isHidden = isHeldByOther && index >= this.OfficerTm.teamhide;
    item.getChild('title').text = TemplateReader.getLanguageById((FIRST_TEAM_TEXT + index) as TextId);
    item.getChild('text_power').text = isHidden
      ? TemplateReader.getLanguageById(HIDDEN_TEXT)
      : TemplateReader.getLanguageById2(POWER_TEXT, ComFunConfig.frameValue2(power));
    const list = item.getChild('lst_hero');
    list.itemRenderer = (place: number, slot: UiOf<'WolrdMap/office_hero'>) =>
      drawDefender(heroes[place], slot, isHidden, this.health);
    list.numItems = heroes.length;
  }

  /** Called for a tap on the button: leaves the player's own office, or challenges the holder of another one. */
  private challengeOrLeave(): void {
    const areOfficesClosed = CityData.isOfficerFreeTime();
    if (areOfficesClosed) {
      prompt(Text.POSTS_REST);
      return;
    }
    if (this.isOwn) {
      CityLogic.sendCityPosCommon(OfficeAction.LEAVE);
      return;
    }
    if (this.secondsToRest > longestAllowedRest()) {
      prompt(Text.TEAMS_MUST_REST);
      return;
    }
    const ownOffice = CityData.inst.getMyOfficerInfo();
    if (!ownOffice) {
      this.chooseTeams();
      return;
    }
    // The player can hold only one office.
    const officeName = postIn(ownOffice.cityId, ownOffice.index)?.name ?? '';
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(LEAVE_FIRST_TEXT, cityName(ownOffice.cityId), officeName),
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

  /** Opens a tip about the defence bonus of a new holder, with the time until its end. */
  private explainBuff(): void {
    const str = this.buffText();
    if (!str) return;
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      str,
      SizeType: ExplanationForm.TIP,
      button: this.view.getChild('btn_protect'),
    });
    timer.loop(MS_BETWEEN_TIP_UPDATES, this, this.updateTip);
  }

  /** Explains the defence bonus of the player's own office; empty if there is none. */
  private buffText(): string {
    const buff = this.isOwn ? buffOf(seatIn(this.CityId, this.CityIndex)) : null;
    const name = buff && this.buffName(buff.id);
    if (!name) return '';
    const timeLeft = ComFunConfig.frameTimeFM(buff.end - CharData.time);
    return TemplateReader.getLanguageById2(PROTECTION_TEXT, name, timeLeft);
  }

  /** Updates the time in the open tip. The tip closes when the bonus ends. */
  private updateTip(): void {
    const { PanelManage } = ManageBasis;
    const isOpen = PanelManage.IsPanelShow(P.COMMON_DESCRIPTIONWINDOW);
    const text = this.buffText();
    if (isOpen && text) {
      PanelManage.getPanelById(P.COMMON_DESCRIPTIONWINDOW)?.fillTip(text);
      return;
    }
    timer.clear(this, this.updateTip);
    if (isOpen) PanelManage.hidePanel(P.COMMON_DESCRIPTIONWINDOW);
  }
}

/** The rest with which the player can already fight again, in seconds. */
const longestAllowedRest = (): number => Number(TemplateReader.getGameConfig(Setting.OFFICE_BREAKS).split(',')[2]);
