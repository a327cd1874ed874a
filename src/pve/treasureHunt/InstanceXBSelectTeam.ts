import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import type { HeroDataClass } from '../../hero/heroes/HeroDataClass';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { teamName } from '../../ui/widgets/teamName';
import { buyRevivals, hasRevival, showRevivals } from './huntCounts';
import { FULL_HEALTH } from '../expedition/expeditionRules';
import { InstanceXBLogic } from './InstanceXBLogic';
import type { XBSelectTeamData } from './XBSelectTeamData';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const NOBODY_HERE_TEXT = 915013;
const REVIVE_TEAM_TEXT = 915020;
const TEAM_VIEWS = ['lst_hero', 'lst_hero1', 'lst_hero2'] as const;

/** Pages of `c_state` for a team. */
enum TeamPage {
  READY,
  SOME_FALLEN,
  ALL_FALLEN,
  NO_TEAM,
}

/** Pages of `is_show` for a place in a team. */
enum PlacePage {
  HERO,
  EMPTY,
}

interface Fighter {
  hero: HeroDataClass;
  /** Health of the hero and his soldiers together, in hundredths of a per cent; 0 if they have fallen. */
  hp: number;
}

/**
 * Chooses one of the player's three teams for a battle on the map of the ruins. Heroes keep their wounds from battle to
 * battle, so the window shows their health. `fight` starts the battle, and `revive` heals a team whose heroes have
 * fallen. This window counts the teams from 0, the server from 1.
 */
export class InstanceXBSelectTeam extends QF_Window<'FuBen/revive'> {
  private record!: XBSelectTeamData;
  private readonly teams: Fighter[][] = [[], [], []];

  constructor() {
    super('FuBen/revive');
    TEAM_VIEWS.forEach((name, team) => {
      const view = this.view.getChild(name);
      const [fightButton, reviveButton] = [view.getChild('n18'), view.getChild('n19')];
      fightButton.onClick(this, this.fight, [team]);
      reviveButton.onClick(this, this.revive, [team]);
      view.getChild('lst_formation').setRenderer(this, (place, slot) => this.drawHero(team, place, slot));
      // Visible for a team without heroes.
      view.getChild('list_team').setRenderer(this, (_place, slot) => this.drawEmptyPlace(slot));
    });
  }

  override onDisplay(record: XBSelectTeamData): boolean {
    super.onDisplay(record);
    this.record = record;
    InstanceXBLogic.sendGetTeamInfo();
    this.update();
    GameEventManager.on(GameEventType.INSTANCE_XB_TEAM_CHANGE, this, this.update);
    showRevivals(this);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Redraws all three teams. */
  private update(): void {
    const { MapHero: savedTeams } = InstanceXBLogic.inst;
    TEAM_VIEWS.forEach((name, team) => {
      const savedTeam = savedTeams[team];
      if (!savedTeam) return;
      const fighters = savedTeam.heros.flatMap((uid) => {
        const hero = uid > 0 && HeroData.getHeroByUid(uid);
        return hero ? [{ hero, hp: savedTeam.hpArr[uid] }] : [];
      });
      this.teams[team] = fighters;
      const power = HeroData.getTeamPower(fighters.map(({ hero }) => hero));
      const view = this.view.getChild(name);
      const title = view.getChild('n15');
      title.text = teamName(team);
      view.getChild('text_integral').text = ComFunConfig.frameValue2(power);
      view.setPage('c_state', power ? pageOfTeam(fighters) : TeamPage.NO_TEAM);
      view.getChild('lst_formation').numItems = MAX_TEAM_HEROES;
      view.getChild('list_team').numItems = MAX_TEAM_HEROES;
    });
  }

  /** Draws a hero of a team with his health. A tap on a fallen hero offers to revive the team. */
  private drawHero(team: number, place: number, slot: UiOf<'FuBen/hunt_team.lst_formation_item'>): void {
    const fighter = this.teams[team][place];
    const hasFallen = fighter && !fighter.hp;
    slot.setPage('is_show', fighter ? PlacePage.HERO : PlacePage.EMPTY);
    slot.setPage('c_dead', hasFallen);
    slot.offAll(this);

    const icon = slot.getChild('com_slot');
    if (!fighter) {
      ComSlot.clear(icon);
      slot.onClick(this, () => prompt(NOBODY_HERE_TEXT));
      return;
    }

    const { hero, hp } = fighter;
    ComSlot.createEx(icon, {
      type: ComSlot.HERO,
      itemID: hero.id,
      itemValue: hero.lv,
      heroRank: hero.rank,
      star: hero.star,
      potential: hero.potential,
    });
    const bar = slot.getChild('com_hp');
    bar.max = FULL_HEALTH;
    bar.value = hp;
    if (hasFallen) slot.onClick(this, this.revive, [team]);
  }

  /** Draws a place of a team without heroes. */
  private drawEmptyPlace(slot: UiComponent<'Common/Com_Slot_Default'>): void {
    ComSlot.clear(slot);
    slot.offAll(this);
    slot.onClick(this, () => prompt(NOBODY_HERE_TEXT));
  }

  /** Revives a team after the player has confirmed it. Without a revival left, offers to buy one. */
  private revive(team: number): void {
    if (!hasRevival()) {
      buyRevivals();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(REVIVE_TEAM_TEXT),
      okHandler: Callback.of(null, () => InstanceXBLogic.sendReborn(team + 1)),
    });
  }

  private fight(team: number): void {
    const { colId: column, tempId: mapRow } = this.record;
    InstanceXBLogic.fight(column, mapRow, team + 1);
    this.closeInterfaceAndRestore();
  }
}

/** A team can be revived while some of its heroes have fallen. */
function pageOfTeam(fighters: readonly Fighter[]): TeamPage {
  const fallen = fighters.filter(({ hp }) => !hp).length;
  if (!fallen) return TeamPage.READY;
  return fallen === fighters.length ? TeamPage.ALL_FALLEN : TeamPage.SOME_FALLEN;
}
