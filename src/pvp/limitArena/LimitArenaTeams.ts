import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { type TextId, Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { teamName } from '../../ui/widgets/teamName';
import { BERTHS, TEAMS, ArenaStatus, TeamStatus } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const NOT_RUNNING_TEXT = 110318;
const STATUS_TEXTS: readonly TextId[] = [110287, 110288, 110289, 110290, 110305];
const NOT_RUNNING_PAGE = 5;
/** Value of `m_curTeam` if no team is selected. */
const NO_TEAM = 0;

type TeamItem = UiOf<'AcEvent/Leitaimain.lst_team_item'>;

/**
 * The player's three teams in the contest for the berths (positions to take and hold). He selects a team, and then the
 * berth to which it goes. Teams count from 1.
 */
export class LimitArenaTeams {
  /** Number of the selected team. */
  private m_curTeam = NO_TEAM;
  /** The player has sent a team since the window opened, so the hint on how to do that is hidden. */
  private m_flagBat = false;

  constructor(private readonly view: UiOf<'AcEvent/Leitaimain'>) {
    view.getChild('lst_team').setRenderer(this, this.teamRender);
    view.getChild('btn_team').onClick(this, this.openTeam);
    for (const berth of BERTHS)
      view.getChild('com_choose').getChild(`btn_Leitai${berth}`).onClick(this, this.onClickBattle, [berth]);
  }

  private get contest(): LimitTimeArenaData {
    return LimitTimeArenaData.inst;
  }

  /** Called when the window opens. */
  reset(): void {
    this.deselect();
    this.m_flagBat = false;
  }

  deselect(): void {
    this.selectTeam(NO_TEAM);
  }

  update(): void {
    this.view.getChild('lst_team').numItems = TEAMS;
  }

  /** Draws one of the player's teams, with its first hero and what it is doing. */
  private teamRender(index: number, item: TeamItem): void {
    const team = this.contest.MapHero[index];
    const status = this.contest.getStatusTypeByLimitTimeArena(team);
    const isRunning = this.contest.m_status === ArenaStatus.RUNNING;
    item.name = `team_${index + 1}`;
    item.setPage('c_lst', isRunning ? status : NOT_RUNNING_PAGE);
    item.getChild('text_team').text = teamName(index);
    item.getChild('text_lst').text = TemplateReader.getLanguageById(STATUS_TEXTS[status]);
    item.getChild('text_time').text = team ? `${this.contest.restLeft(team)} s` : '';
    // The tips explain how to send a team, so no team shows them after the player has sent one.
    const { m_flagBat: hasSentAnyTeam } = this;
    item.getChild('gp_tips').alpha = hasSentAnyTeam ? 0 : 1;
    // The portrait of the team's first hero, on the background of his quality.
    const firstUid = team?.heros.find((uid) => Number(uid) > 0) ?? 0;
    const hero = HeroData.getHeroByUid(Number(firstUid));
    item.getChild('loader_content').url = hero ? ResConfig.getHeroHeadUrl(hero.id) : '';
    item.getChild('lod_quality').visible = !!hero;
    if (hero) ComFunConfig.getzZICON(item.getChild('lod_quality'), hero.potential);
    item.getChild('lod_bg').url = ComSlot.ICON_BG[(hero?.potential ?? 0) + 1];

    item.getChild('btn_click').offAll(this);
    item.getChild('btn_click').onClick(this, this.onClickTeam, [index + 1]);
  }

  /** Selects a team, and lets the player choose the berth to which it goes. Teams count from 1. */
  private selectTeam(team: number): void {
    this.m_curTeam = team;
    this.view.getChild('com_choose').visible = team !== NO_TEAM;
    if (team !== NO_TEAM) this.view.getChild('com_choose').getTransition('ani_btn').play();
  }

  /**
   * Selects a team that can go to a berth (position to take and hold). A second tap removes the selection. For other
   * teams, says why they cannot go, or lets the player choose their heroes.
   */
  private onClickTeam(team: number): void {
    if (this.contest.m_status === ArenaStatus.CLOSED) {
      this.deselect();
      prompt(NOT_RUNNING_TEXT);
      return;
    }
    const status = this.statusOf(team);
    const canGo = status === TeamStatus.READY || status === TeamStatus.STATIONED;
    const isSecondTap = this.m_curTeam === team;
    this.selectTeam(canGo && !isSecondTap ? team : NO_TEAM);
    if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
  }

  private statusOf(team: number): TeamStatus {
    return this.contest.getStatusTypeByLimitTimeArena(this.contest.MapHero[team - 1]);
  }

  /** Sends the selected team to a berth (position to take and hold). A team that holds another one leaves it. */
  private onClickBattle(target: string): void {
    const team = this.m_curTeam;
    const status = this.statusOf(team);
    this.deselect();
    if (this.contest.m_status !== ArenaStatus.RUNNING) prompt(NOT_RUNNING_TEXT);
    else if (status === TeamStatus.EMPTY) this.openTeam();
    else if (status === TeamStatus.RESTING) prompt(Text.TEAM_RESTS);
    else {
      const leavesBerth = status === TeamStatus.STATIONED;
      // Hides the hint on how to send a team.
      this.m_flagBat = true;
      LimitTimeArenaLogic.sendGetArenaOnAtkUp(team, target, leavesBerth ? 1 : 0);
    }
  }

  /**
   * Opens the window in which the player sets up his teams. He can do that as soon as the contest is being prepared.
   */
  private openTeam(): void {
    this.deselect();
    if (this.contest.m_status === ArenaStatus.CLOSED) prompt(NOT_RUNNING_TEXT);
    else openPanel(P.LIMIT_TIME_ARENA_TEAM, { param: BattleType.COMBAT_TYPE_LIMIT_ARENA });
  }
}
