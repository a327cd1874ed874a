import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { HeroDataClass } from '../../hero/heroes/HeroDataClass';
import { CommonBattleTeamData } from '../../hero/teams/CommonBattleTeamData';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { teamName } from '../../ui/widgets/teamName';
import { copyTeams } from '../copyTeams';
import { TeamPlace, ownHeroSlot } from '../heroSlots';
import { TEAMS, TeamStatus } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const POWER_TEXT = 110291;

/** Pages of a team's controller `c_state`. The first two have the button that changes the team. */
enum TeamPage {
  READY,
  RESTING,
  STATIONED,
  WALKING,
}

const PAGES = {
  [TeamStatus.EMPTY]: TeamPage.READY,
  [TeamStatus.READY]: TeamPage.READY,
  [TeamStatus.RESTING]: TeamPage.RESTING,
  [TeamStatus.STATIONED]: TeamPage.STATIONED,
  [TeamStatus.WALKING]: TeamPage.WALKING,
};

type HeroPlace = UiOf<'AcEvent/com_teamchoose.lst_team_item.list_team_item'>;

/**
 * The player's three teams for the contest in which teams take and hold three positions. A hero can be in only one
 * team.
 */
export class LimitTimeArenaTeam extends QF_Window<'AcEvent/com_teamchoose'> {
  constructor() {
    super('AcEvent/com_teamchoose');
    this.view.getChild('lst_team').setRenderer(this, this.drawTeam);
    this.view.getChild('btn_ok').onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.ACT_LIMIT_ARENA_TEAM_UPDATE, this, this.update);
    this.update();
    return true;
  }

  override onHide(): void {
    super.onHide();
    CommonBattleTeamData.inst.tem_MapHero = {};
  }

  protected override belongingsChanged(): void {
    this.view.getChild('lst_team').numItems = TEAMS;
  }

  private update(): void {
    // The window that chooses heroes reads `tem_MapHero` and leaves out the heroes of the other teams.
    CommonBattleTeamData.inst.tem_MapHero = copyTeams(LimitTimeArenaData.inst.MapHero);
    this.view.getChild('lst_team').numItems = TEAMS;
  }

  /** Draws a team with its power and heroes. The player cannot change it while it holds a berth or walks to one. */
  private drawTeam(index: number, item: UiOf<'AcEvent/com_teamchoose.lst_team_item'>): void {
    const { inst } = LimitTimeArenaData;
    const team = inst.MapHero[index];
    const heroes = (team?.heros ?? []).flatMap((uid) => HeroData.getHeroByUid(Number(uid)) ?? []);
    const power = ComFunConfig.frameValue2(HeroData.getTeamPower(heroes));
    item.name = `team_${index + 1}`;
    const status = inst.getStatusTypeByLimitTimeArena(team);
    item.setPage('c_state', PAGES[status]);
    item.getChild('text_teamname').text = teamName(index);
    item.getChild('text_integral').text = TemplateReader.getLanguageById2(POWER_TEXT, power);
    const list = item.getChild('list_team');
    list.itemRenderer = (place: number, cell: HeroPlace) => drawHero(cell, heroes[place]);
    list.numItems = MAX_TEAM_HEROES;
    item.getChild('btn_team').offAll(this);
    item.getChild('btn_team').onClick(this, () => chooseHeroes(index));
  }
}

function drawHero(cell: HeroPlace, hero: HeroDataClass | undefined): void {
  const slot = cell.getChild('slot');
  slot.setPage('is_show', hero ? TeamPlace.HERO : TeamPlace.EMPTY);
  if (hero) ComSlot.createEx(slot, ownHeroSlot(hero));
  else ComSlot.clear(slot);
}

/** Opens the window in which the player chooses the heroes of a team, and saves his choice. */
function chooseHeroes(team: number): void {
  const saveChoice = (uids: number[]) => LimitTimeArenaLogic.sendGetTeamInfo(team + 1, uids.join(','));
  openPanel(PanelManageIdx.HERO_TEAM_WND, {
    nFormationID: BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
    aryHero: heroCandidates(),
    nGroupUID: team,
    nCombatBtnLangId: Text.CONFIRM_CHOICE,
    hCallback: Callback.of(null, saveChoice),
  });
}
