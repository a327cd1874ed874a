import { CampaginLogic } from '../../battle/CampaginLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillHeroes } from '../fillHeroes';
import type { ActArenaTargetData } from './limitArenaRecords';
import { ArenaStatus, getLeitaiIdByStr } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const BERTH_NAMES = [110299, 110300, 110301] as const;
const RATE_TEXT = 110312;
const BONUS_TEXT = 110313;
const ASK_GIVE_UP_TEXT = 110294;

const NO_REPLAY = '0';

/** Pages of the controller `c_zhanbao`. */
enum Reports {
  SHOWN,
  HIDDEN,
}

/** Pages of the controller `c_leizhu`. */
enum HolderPage {
  HOLDER,
  NONE,
}

/** Pages of the controller `c_state`. */
enum GiveUpButton {
  SHOWN,
  HIDDEN,
}

/**
 * Holder of a berth (position that a team can take and hold in this contest), and reports of the attacks on him. If the
 * berth changes while the window is open, its data is requested again, and the reply calls `update`. The window closes
 * at the end of the contest. The holder himself can give up the berth here.
 */
export class LimitTimeArenaDetail extends QF_Window<'AcEvent/Com_player'> {
  private target = '';
  private log: { landId: number; params: string }[] = [];

  constructor() {
    super('AcEvent/Com_player');
    this.view.getChild('lst_text').setRenderer(this, this.textRender);
    this.view.getChild('btn_giveup').onClick(this, this.giveUp);
  }

  /**
   * Shows the berth (position to take and hold) whose letter is `record.param`. Without a letter, the window only says
   * that the contest is not running.
   */
  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    this.target = String(record.param);
    const isContestRunning = !!this.target;
    if (!isContestRunning) GameEventManager.on(E.ACT_LIMIT_ARENA_INFO_UPDATE, this, this.closeOnceItRuns);
    else {
      GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
      // Reloads the holder and the reports: the berth may be attacked while this window is open.
      GameEventManager.on(E.ACT_LIMIT_ARENA_TARGE_UPDATE, this, () =>
        LimitTimeArenaLogic.sendGetTargetInfoInfo(this.target, { opensWindow: false }),
      );
      GameEventManager.on(E.ACT_LIMIT_ARENA_INFO_UPDATE, this, this.closeAtEnd);
      GameEventManager.onMsg(Proto.API.ProtoActivity_ActArenaTargetInfoReq, this, this.update);
    }
    this.update();
    return true;
  }

  /** Closes the window when the contest ends: the window behind it then shows the winners. */
  private closeAtEnd(): void {
    if (LimitTimeArenaData.inst.m_status === ArenaStatus.RUNNING) this.update();
    else this.closeWithPopups();
  }

  /**
   * A window that was opened without a berth only says that the contest is not running. Closes it when the contest
   * starts.
   */
  private closeOnceItRuns(): void {
    if (LimitTimeArenaData.inst.m_status === ArenaStatus.RUNNING) this.closeInterface();
  }

  private get berthHolder() {
    return LimitTimeArenaData.inst.m_targetList.get(this.target);
  }

  /**
   * Shows the berth's holder and the reports of the attacks that he has won, newest first. Without a berth (`target` is
   * empty), the contest is not running, and both are hidden.
   */
  private update(): void {
    const { view, berthHolder: holder } = this;
    const isHeld = !!holder?.name;
    const reports = LimitTimeArenaData.inst.details.get(this.target)?.m_battlerReport ?? [];
    view.setPage('c_zhanbao', this.target ? Reports.SHOWN : Reports.HIDDEN);
    view.setPage('c_leizhu', isHeld ? HolderPage.HOLDER : HolderPage.NONE);
    this.log = [...reports].reverse();
    view.getChild('lst_text').numItems = this.log.length;
    if (!isHeld) return;
    this.showHolder(holder);
    this.showBerth();
    this.showTimes();
  }

  /** Shows the player who holds the berth, with his victories and his heroes. Only he himself can give it up. */
  private showHolder(holder: ActArenaTargetData): void {
    const { view } = this;
    const heroes = LimitTimeArenaData.inst.details.get(this.target)?.m_heroInfo ?? [];
    const isOwn = holder.playerUid === CharData.playerUid;
    view.getChild('txt_name').text = holder.name;
    view.getChild('playerinfo0').text = holder.factionPre ? holder.factionName : '--';
    view.getChild('playerinfo1').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + holder.lv;
    view.getChild('text_title16').text = String(holder.winCount);
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(holder.gs);
    fillHeroes(view.getChild('soldier_list'), heroes, MAX_TEAM_HEROES);
    view.setPage('c_state', isOwn ? GiveUpButton.SHOWN : GiveUpButton.HIDDEN);
  }

  /** Shows what a holder gets at this berth: points, and a bonus for his heroes. */
  private showBerth(): void {
    const { view } = this;
    const index = Math.max(0, getLeitaiIdByStr(this.target));
    const pointsPerSecond = TemplateReader.getGameConfig(Setting.LIMIT_ARENA_RATES).split(',')[index];
    const bonusId = TemplateReader.getGameConfig(Setting.HOLDER_BONUS);
    const bonus = TemplateReader.getTemplateById(TemplateReader.HBUFF, bonusId)?.prop ?? '';
    // "attribute_value_0", with the value in hundredths of a per cent.
    const [, bonusValue = 0] = bonus.split('_');
    view.getChild('text_title10').text = TemplateReader.getLanguageById(BERTH_NAMES[index]);
    view.getChild('text_fame').text = TemplateReader.getLanguageById2(RATE_TEXT, pointsPerSecond);
    view.getChild('text_title17').text = TemplateReader.getLanguageById2(BONUS_TEXT, `${Number(bonusValue) / 100}%`);
  }

  /** Shows how long the holder has held the berth, and how tired he is. Called every second. */
  private showTimes(): void {
    const { view, berthHolder: holder } = this;
    const { inst } = LimitTimeArenaData;
    if (!holder) return;
    view.getChild('text_title14').text = `${inst.heldSeconds(holder)}S`;
    view.getChild('text_title12').text = String(inst.getPLZByData(holder));
  }

  /** Draws the report of an attack that the holder has won. Its values are "holder,attacker,health left,replay". */
  private textRender(index: number, item: UiOf<'AcEvent/Com_player.lst_text_item'>): void {
    const { landId: textId, params } = this.log[index];
    const values = params.split(',');
    const replay = values.length > 1 ? values[values.length - 1] : NO_REPLAY;
    if (textId === Text.HELD_OUT) {
      // The sum of the heroes' health, each in hundredths of a per cent. The text shows their average, such as "45.2%".
      const healthOfTeam = Number(values[2]);
      values[2] = `${Math.floor(healthOfTeam / MAX_TEAM_HEROES) / 100}%`;
    }
    item.getChild('text_lan').text = TemplateReader.getLanguageById2(textId as TextId, ...values);
    // Battles that can be watched have a number, or an id such as "3_RingA" in a separate list.
    item.setPage('c_tab', Number(replay) > 0 || replay.includes('_'));
    item.getChild('btn_team').offAll(this);
    item.getChild('btn_team').onClick(this, () => CampaginLogic.reqViewReport(replay));
  }

  /** Leaves the berth after the player has confirmed it. */
  private giveUp(): void {
    const { target: berth } = this;
    const leaveBerth = () => {
      LimitTimeArenaLogic.sendGiveUpTargetUp(berth);
      this.closeInterface();
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(ASK_GIVE_UP_TEXT),
      okHandler: Callback.of(null, leaveBerth),
    });
  }
}
