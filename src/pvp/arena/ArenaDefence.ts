import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroTeamLogic } from '../../hero/teams/HeroTeamLogic';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ArenaData } from './ArenaData';

const { COMBAT_TYPE_JJCDEF: DEFENCE } = BattleType;

/** The team that defends the player's place in the arena, with its power. A tap on a hero changes the team. */
export class ArenaDefence {
  /** Ids of the heroes. */
  private defenceTeam: number[] = [];

  constructor(private readonly view: UiOf<'Arena/ArenaMain'>) {
    view.getChild('lst_defence').setRenderer(this, this.drawDefender);
    view.getChild('btn_adjust').onClick(this, this.setDefence);
  }

  update(): void {
    this.defenceTeam = HeroTeamLogic.getHeroTeam(DEFENCE).filter(Boolean);
    this.view.getChild('lst_defence').numItems = MAX_TEAM_HEROES;
    const heroPower = ArenaData.getPowrByHeroArray(this.defenceTeam);
    this.view.getChild('text_power').text = heroPower
      ? ComFunConfig.frameValue2(heroPower + HeroData.getOtherPower())
      : '0';
  }

  /** Shows a hero of the defence team, or an empty place. */
  private drawDefender(index: number, cell: UiOf<'Arena/defender'>): void {
    const slot = cell.getChild('slot');
    const hero = HeroData.getHeroById(this.defenceTeam[index] ?? 0);
    slot.setPage('is_show', !hero);
    if (hero)
      ComSlot.createEx(slot, {
        type: ComSlot.HERO,
        itemID: hero.id,
        itemValue: hero.lv,
        star: hero.star,
        potential: hero.potential,
      });
    else ComSlot.clear(slot);
    cell.offClick(this, this.setDefence).onClick(this, this.setDefence);
  }

  /** Opens the window where the player chooses the heroes of the defence team. */
  private setDefence(): void {
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: DEFENCE,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, this.update, [], false),
    });
  }
}
