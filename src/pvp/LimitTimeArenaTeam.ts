/*
 * Shows the player's teams for the contest and lets him choose their heroes. The window keeps no
 * teams of its own: update copies them from LimitTimeArenaData into the shared
 * CommonBattleTeamData for the hero selection, and drawTeam reads the originals. A confirmed
 * selection goes out through LimitTimeArenaLogic, and the team update event redraws the rows.
 */
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { CommonBattleTeamData } from '../hero/teams/CommonBattleTeamData';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { teamName } from '../ui/widgets/teamName';
import { TEAMS, TeamStatus } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';
import { LimitTimeArenaLogic } from './LimitTimeArenaLogic';

const POWER_TEXT = 110291;
/**
 * Slots drawn for each team, also when it has fewer heroes.
 */
const HEROES_PER_TEAM = 5;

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

  /**
   * The copy lies in a shared object that outlives this window, so it is emptied here and the
   * heroes don't stay listed for a later reader.
   */
  override onHide(): void {
    super.onHide();
    CommonBattleTeamData.inst.tem_MapHero = {};
  }

  /**
   * Redraws the rows but leaves tem_MapHero as it is, since that copy depends on the teams alone.
   */
  protected override belongingsChanged(): void {
    this.view.getChild('lst_team').numItems = TEAMS;
  }

  /**
   * Copies each hero list into a new array, so changes made to the copy don't reach the teams in
   * LimitTimeArenaData.
   */
  private update(): void {
    // The window that chooses heroes reads `tem_MapHero` and leaves out the heroes of the other teams.
    CommonBattleTeamData.inst.tem_MapHero = Object.fromEntries(
      Object.entries(LimitTimeArenaData.inst.MapHero).map(([i, { heros }]) => [i, { heros: [...heros] }]),
    );
    this.view.getChild('lst_team').numItems = TEAMS;
  }

  private drawTeam(index: number, item: UiOf<'AcEvent/com_teamchoose.lst_team_item'>): void {
    const { inst } = LimitTimeArenaData;
    const team = inst.MapHero[index];
    // A team that isn't set up gives an empty list. A uid without a hero is dropped and the later
    // ones move up: if the second of three uids finds none, the third hero lands in the second
    // slot.
    const heroes = (team?.heros ?? []).flatMap((uid) => HeroData.getHeroByUid(Number(uid)) ?? []);
    const status = inst.getStatusTypeByLimitTimeArena(team);
    item.name = `team_${index + 1}`;
    // READY and all lower values share page 0, and a higher status uses the page one below its
    // number. The order of the TeamStatus values therefore matters here.
    item.setPage('c_state', status <= TeamStatus.READY ? 0 : status - 1);
    item.getChild('text_teamname').text = teamName(index);
    item.getChild('text_integral').text = TemplateReader.getLanguageById2(
      POWER_TEXT,
      ComFunConfig.frameValue2(HeroData.getTeamPower(heroes)),
    );
    const list = item.getChild('list_team');
    // The renderer holds the heroes of this team, so it is set anew at each draw, and before
    // numItems, which uses it.
    list.itemRenderer = (place: number, cell: UiOf<'AcEvent/com_teamchoose.lst_team_item.list_team_item'>) => {
      const slot = cell.getChild('slot');
      const hero = heroes[place];
      slot.setPage('is_show', hero ? 0 : 1);
      if (!hero) ComSlot.clear(slot);
      else {
        const { id, lv, star, potential, rank } = hero;
        ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: id, itemValue: lv, star, potential, heroRank: rank });
      }
    };
    list.numItems = HEROES_PER_TEAM;
    // drawTeam runs again at each update. Without this, one tap would open the hero selection once
    // for each earlier draw.
    item.getChild('btn_team').offAll(this);
    // The selection gets the team's index from 0, but the request counts teams from 1: row 0 is
    // sent as team 1. The chosen uids 12 and 7 go out as "12,7".
    item.getChild('btn_team').onClick(this, () =>
      openPanel(PanelManageIdx.HERO_TEAM_WND, {
        nFormationID: BattleType.COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY,
        aryHero: heroCandidates(),
        nGroupUID: index,
        nCombatBtnLangId: Text.CONFIRM_CHOICE,
        hCallback: Callback.of(null, (uids: number[]) =>
          LimitTimeArenaLogic.sendGetTeamInfo(index + 1, uids.join(',')),
        ),
      }),
    );
  }
}
