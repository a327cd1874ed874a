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
import { protectionOf, type OfficeTemplate, officeTemplate, officeState } from './offices';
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
const PROTECTION_TIP_TEXT = 9900234;
const CHALLENGE_TEXT = 503148;
const LEAVE_TEXT = 503149;
const MS_BETWEEN_TIP_UPDATES = 500;

/** Pages of the controller `c_personal`: who holds the office. */
enum Holder {
  OTHER,
  OWN,
  /** The player has taken the office only recently, so that it is still protected: his defending teams are stronger. */
  OWN_PROTECTED,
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
  /** The office: the table row of its city, its index there, and its own table row. */
  private city!: RowOf<typeof TemplateReader.CITY>;
  private index = 0;
  private template!: OfficeTemplate;
  private teams: Defence[] = [];
  /** Health of wounded defenders, by the `key` of the hero. */
  private health = new Map<number, number>();

  constructor() {
    super('WolrdMap/WMapCityOfficerMessage');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawTeam);
    view.getChild('btn_add').onClick(this, this.challengeOrLeave);
    view.getChild('btn_protect').onClick(this, this.explainProtection);
  }

  /** Shows what is known of the office, and requests the rest from the server. */
  override onDisplay(record: WMapCityOfficerMessageData): boolean {
    const { cityId, index } = record.isBack() ? { cityId: this.city?.id ?? 0, index: this.index } : record;
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    const template = officeTemplate(cityId, index);
    if (!city || !template || !officeState(cityId, index)) return false;
    super.onDisplay(record);
    this.city = city;
    this.index = index;
    this.template = template;
    CityLogic.sendCityPosCommon(OfficeAction.LOOK, cityId, index);
    this.upData();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
    GameEventManager.onMsg(Proto.API.ProtoCityPos_CityPosCommonReq, this, this.onOfficeReply);
    return true;
  }

  private onOfficeReply({ type, cityId, index }: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
    if (type === OfficeAction.SEAT_CHANGED && cityId === this.city.id && index === this.index)
      CityLogic.sendCityPosCommon(OfficeAction.LOOK, cityId, index);
    this.upData();
  }

  /** The office without its teams, which the player knows from the list of all offices. */
  private get office() {
    return officeState(this.city.id, this.index);
  }

  /** The office with the teams that defend it; undefined until the server has sent them. */
  private get officeWithTeams() {
    return CityData.inst.CityInfos[this.city.id - 1]?.[this.index];
  }

  private get heldBy(): Holder {
    // `fake` is 1 while no player holds the office.
    if (this.officeWithTeams?.fake === 1) return Holder.CITY;
    const isOwn = num(this.office?.playerUid) === CharData.playerUid;
    if (!isOwn) return Holder.OTHER;
    return protectionOf(this.office) ? Holder.OWN_PROTECTED : Holder.OWN;
  }

  private get isOwn(): boolean {
    return this.heldBy === Holder.OWN || this.heldBy === Holder.OWN_PROTECTED;
  }

  /** Shows the office with its pay, its holder and his teams. */
  private upData(): void {
    const { view, city, template, office, officeWithTeams } = this;
    if (this.m_strTitle)
      this.m_strTitle.text = TemplateReader.getLanguageById2(TITLE_TEXT, city.name, template.name, template.name2);
    showIncome(view.getChild('lst_output'), incomeOf(city.id, template));
    view.getChild('lod_icon').url = ResConfig.getIconAPosition(template.image);
    view.getChild('text_name').text = office?.name ?? '';
    PlayerHeadFrameLogic.showHeadOf(view.getChild('com_head'), office?.iconStr);
    // `pl` is the health that the defenders have lost on average, in hundredths of a percent.
    view.getChild('text_fatigue').text = officeWithTeams
      ? TemplateReader.getLanguageById2(FATIGUE_TEXT, Math.round(officeWithTeams.pl / 100))
      : '';
    this.health = CityData.heroHpStrToInfo(officeWithTeams?.heroHpStr ?? '');
    this.teams = readDefence(officeWithTeams?.initHeroStr ?? '');
    view.getChild('lst_team').numItems = this.teams.length;
    this.showTimes();
  }

  /** Shows everything that depends on the time. Called each second. */
  private showTimes(): void {
    const { view, officeWithTeams, protection } = this;
    view.setPage('c_personal', this.heldBy);

    // How long the holder has had the office, and for how many hours he may keep it.
    if (officeWithTeams) {
      const secondsInOffice = Math.max(0, CharData.time - num(officeWithTeams.ownTime) / 1000);
      const hoursOfTerm = this.template.time / HOUR;
      const timeText = ComFunConfig.frameTime(secondsInOffice);
      view.getChild('text_tiem').text = TemplateReader.getLanguageById2(HELD_TEXT, timeText, hoursOfTerm);
    }
    if (protection) view.getChild('text_buff').text = `${protection.name} ${protection.timeLeft}`;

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

  /** How long the player's teams must still rest after their last challenges. */
  private get secondsToRest(): number {
    return num(CityData.inst.PlayerPosInfo.cdEndTime) - CharData.time;
  }

  /** Draws a defending team. Of another player, only the first `teamhide` teams are visible. */
  private drawTeam(index: number, item: UiOf<'WolrdMap/WMapCityOfficerMessage.lst_team_item'>): void {
    const { heroes, power } = this.teams[index];
    const isHidden = this.heldBy === Holder.OTHER && index >= this.template.teamhide;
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
    const officeName = officeTemplate(ownOffice.cityId, ownOffice.index)?.name ?? '';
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
    openPanel(P.COMMON_BATTLE_TEAM, {
      CityTm: this.city,
      OfficerTm: this.template,
      CityIndex: this.index,
      BatleType: BattleType.COMBAT_TYPE_OFFICER,
    });
  }

  /** Name of the office's protection, and the time until it ends; null if the office is not protected. */
  private get protection(): { name: string; timeLeft: string } | null {
    const protection = protectionOf(this.office);
    if (!protection) return null;
    const { buffId, end } = protection;
    const name = TemplateReader.getTemplateById(TemplateReader.HBUFF, buffId)?.name ?? '';
    return { name, timeLeft: ComFunConfig.frameTimeFM(end - CharData.time) };
  }

  /** Opens a tip about the protection of the player's own office. `updateTip` keeps the time in it up to date. */
  private explainProtection(): void {
    const str = this.protectionTip;
    if (!str) return;
    openPanel(P.COMMON_DESCRIPTIONWINDOW, {
      str,
      SizeType: ExplanationForm.TIP,
      button: this.view.getChild('btn_protect'),
    });
    timer.loop(MS_BETWEEN_TIP_UPDATES, this, this.updateTip);
  }

  /** Text of the tip; empty if the player does not hold the office, or if it is no longer protected. */
  private get protectionTip(): string {
    const protection = this.isOwn ? this.protection : null;
    if (!protection?.name) return '';
    return TemplateReader.getLanguageById2(PROTECTION_TIP_TEXT, protection.name, protection.timeLeft);
  }

  /** Updates the open tip, and closes it when the protection ends. */
  private updateTip(): void {
    const { PanelManage } = ManageBasis;
    const isOpen = PanelManage.IsPanelShow(P.COMMON_DESCRIPTIONWINDOW);
    const text = this.protectionTip;
    if (isOpen && text) {
      PanelManage.getPanelById(P.COMMON_DESCRIPTIONWINDOW)?.fillTip(text);
      return;
    }
    timer.clear(this, this.updateTip);
    if (isOpen) PanelManage.hidePanel(P.COMMON_DESCRIPTIONWINDOW);
  }
}

/** The longest rest with which the player's teams can already fight again, in seconds. */
function longestAllowedRest(): number {
  // The setting is "rest after a victory,rest after a defeat,longest allowed rest".
  const [, , longestRest] = TemplateReader.getGameConfig(Setting.OFFICE_BREAKS).split(',');
  return Number(longestRest);
}
