/*
 * Shows the holder of one berth and the reports of the fights for it, or a page without them if no
 * berth is given. The window keeps just the berth's name and the reports; the rest is read from
 * `LimitTimeArenaData` on each update. When the berth changes, it asks `LimitTimeArenaLogic` for
 * the details without opening a panel; the reply is stored first, and its message event then runs
 * `update`. Between replies, a timer refreshes the two values that change with time.
 */
import { CampaginLogic } from '../battle/CampaginLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillHeroes } from './fillHeroes';
import { ArenaStatus, getLeitaiIdByStr } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const BERTH_NAMES = [110299, 110300, 110301] as const;
const RATE_TEXT = 110312;
const BONUS_TEXT = 110313;
const ASK_GIVE_UP_TEXT = 110294;

/** Holder of a berth (position that a team can take and hold in this contest), and reports of the attacks on him. */
export class LimitTimeArenaDetail extends QF_Window<'AcEvent/Com_player'> {
  /**
   * "A", "B" or "C"; empty if the window was opened without a berth.
   */
  private target = '';
  /**
   * Reports in the order of the list's rows. `textRender` looks them up by row index, so this must
   * be set before `numItems`.
   */
  private log: { landId: number; params: string }[] = [];

  constructor() {
    super('AcEvent/Com_player');
    this.view.getChild('lst_text').setRenderer(this, this.textRender);
    this.view.getChild('btn_giveup').onClick(this, this.giveUp);
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    this.target = String(record.param);
    if (this.target) {
      GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.showTimes);
      // Reloads the holder and the reports: the berth may be attacked while this window is open.
      GameEventManager.on(E.ACT_LIMIT_ARENA_TARGE_UPDATE, this, () =>
        LimitTimeArenaLogic.sendGetTargetInfoInfo(this.target, false),
      );
      // Raised both for a new status and for a complete reload of the contest, so the handler has
      // to look at the status itself.
      GameEventManager.on(E.ACT_LIMIT_ARENA_INFO_UPDATE, this, this.closeAtEnd);
      GameEventManager.onMsg(Proto.API.ProtoActivity_ActArenaTargetInfoReq, this, this.update);
    } else GameEventManager.on(E.ACT_LIMIT_ARENA_INFO_UPDATE, this, this.closeOnceItRuns);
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

  /**
   * Looked up again on each use: `initTargetInfo` replaces the whole entry, so a kept reference
   * would go on showing the former holder.
   */
  private get heldBy() {
    return LimitTimeArenaData.inst.m_targetList.get(this.target);
  }

  private update(): void {
    const { view, heldBy: holder } = this;
    const details = LimitTimeArenaData.inst.details.get(this.target);
    view.setPage('c_zhanbao', this.target ? 0 : 1);
    view.setPage('c_leizhu', this.target && holder?.name ? 0 : 1);
    // Copied before reversing, because `reverse` would otherwise turn round the stored list
    // itself, and the order would flip with each update.
    this.log = [...(details?.m_battlerReport ?? [])].reverse();
    view.getChild('lst_text').numItems = this.log.length;
    if (!this.target || !holder?.name) return;
    // The index selects both the name and the rate of the berth; a negative result falls back to
    // the first berth.
    const index = Math.max(0, getLeitaiIdByStr(this.target));
    view.getChild('txt_name').text = holder.name;
    view.getChild('playerinfo0').text = holder.factionPre ? holder.factionName : '--';
    view.getChild('playerinfo1').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + holder.lv;
    view.getChild('text_title10').text = TemplateReader.getLanguageById(BERTH_NAMES[index]);
    view.getChild('text_fame').text = TemplateReader.getLanguageById2(
      RATE_TEXT,
      TemplateReader.getGameConfig(Setting.LIMIT_ARENA_RATES).split(',')[index],
    );
    this.showTimes();
    view.getChild('text_title16').text = String(holder.winCount);
    // The bonus comes from the second part of the buff's `prop`, in hundredths of a percent:
    // "7_2500" gives 2500 / 100 = 25%. Without a buff or a second part, 0% is shown.
    const bonus = TemplateReader.getTemplateById(
      TemplateReader.HBUFF,
      TemplateReader.getGameConfig(Setting.HOLDER_BONUS),
    );
    view.getChild('text_title17').text = TemplateReader.getLanguageById2(
      BONUS_TEXT,
      `${Number((bonus?.prop ?? '').split('_')[1] ?? 0) / 100}%`,
    );
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(holder.gs);
    fillHeroes(view.getChild('soldier_list'), details?.m_heroInfo ?? [], MAX_TEAM_HEROES);
    view.setPage('c_state', holder.playerUid === CharData.playerUid ? 0 : 1);
  }

  /**
   * Runs every second, since the holder's fatigue is calculated from the time he has held the
   * berth as well as from his victories. The berth may have no entry yet, hence the check.
   */
  private showTimes(): void {
    const { view, heldBy: holder } = this;
    const { inst } = LimitTimeArenaData;
    if (!holder) return;
    view.getChild('text_title14').text = `${inst.heldSeconds(holder)}S`;
    view.getChild('text_title12').text = String(inst.getPLZByData(holder));
  }

  private textRender(index: number, item: UiOf<'AcEvent/Com_player.lst_text_item'>): void {
    const { landId, params } = this.log[index];
    const values = params.split(',');
    // The last parameter identifies the battle report. A single parameter belongs to the text
    // alone, so "0" then stands for no report.
    const report = values.length > 1 ? values[values.length - 1] : '0';
    // 500 units make 1%, rounded down to two decimals: 1234 / 5 = 246.8, which becomes 246 and
    // then 2.46%.
    if (landId === Text.HELD_OUT) values[2] = `${Math.floor(Number(values[2]) / 5) / 100}%`;
    item.getChild('text_lan').text = TemplateReader.getLanguageById2(landId as TextId, ...values);
    // An id with an underscore is not a number for `Number`, so the comparison alone would treat
    // it as no report.
    item.setPage('c_tab', Number(report) > 0 || report.includes('_'));
    // Rows are rendered again on each update. Without this, a click would also request the reports
    // that the row showed before.
    item.getChild('btn_team').offAll(this);
    item.getChild('btn_team').onClick(this, () => CampaginLogic.reqViewReport(report));
  }

  private giveUp(): void {
    // Fixed at the click, so that the confirmation gives up the berth the question was asked for,
    // even if `target` has changed since.
    const { target } = this;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById(ASK_GIVE_UP_TEXT),
      okHandler: Callback.of(null, () => {
        LimitTimeArenaLogic.sendGiveUpTargetUp(target);
        this.closeInterface();
      }),
    });
  }
}
