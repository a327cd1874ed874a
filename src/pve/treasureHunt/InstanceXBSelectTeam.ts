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

enum State {
  WELL,
  SOME_FALLEN,
  ALL_FALLEN,
  NO_TEAM,
}

interface Fighter {
  hero: HeroDataClass;
  hp: number;
}

/** Chooses the team for a battle. Shows the health of all three teams, and revives fallen ones. */
export class InstanceXBSelectTeam extends QF_Window<'FuBen/revive'> {
  private record!: XBSelectTeamData;
  private readonly teams: Fighter[][] = [[], [], []];

  constructor() {
    super('FuBen/revive');
    TEAM_VIEWS.forEach((name, team) => {
      const view = this.view.getChild(name);
      view.getChild('lst_formation').setRenderer(this, (place, slot) => this.drawHero(team, place, slot));
      view.getChild('list_team').setRenderer(this, (_place, slot) => this.drawEmpty(slot));
      view.getChild('n18').onClick(this, this.fight, [team + 1]);
      view.getChild('n19').onClick(this, this.revive, [team + 1]);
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

  override onHide(): void {
    super.onHide();
    InstanceXBLogic.inst.copyTeams();
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private update(): void {
    InstanceXBLogic.inst.copyTeams();
    const { tem_MapHero } = InstanceXBLogic.inst;
    TEAM_VIEWS.forEach((name, team) => {
      const saved = tem_MapHero[team];
      if (!saved) return;
      const fighters = (this.teams[team] = saved.heros.flatMap((uid) => {
        const hero = uid > 0 && HeroData.getHeroByUid(uid);
        return hero ? [{ hero, hp: saved.hpArr[uid] }] : [];
      }));
      const view = this.view.getChild(name);
      const power = HeroData.getTeamPower(fighters.map(({ hero }) => hero));
      const fallen = fighters.filter(({ hp }) => !hp).length;
      view.getChild('n15').text = teamName(team);
      view.getChild('text_integral').text = ComFunConfig.frameValue2(power);
      view.setPage(
        'c_state',
        !power
          ? State.NO_TEAM
          : !fallen
            ? State.WELL
            : fallen === fighters.length
              ? State.ALL_FALLEN
              : State.SOME_FALLEN,
      );
      view.getChild('lst_formation').numItems = MAX_TEAM_HEROES;
      view.getChild('list_team').numItems = MAX_TEAM_HEROES;
    });
  }

  private drawHero(team: number, place: number, slot: UiOf<'FuBen/hunt_team.lst_formation_item'>): void {
    const fighter = this.teams[team][place];
    slot.setPage('is_show', fighter ? 0 : 1);
    slot.setPage('c_dead', fighter && !fighter.hp);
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
    if (!hp) slot.onClick(this, this.revive, [team + 1]);
  }

  private drawEmpty(slot: UiComponent<'Common/Com_Slot_Default'>): void {
    ComSlot.clear(slot);
    slot.offAll(this);
    slot.onClick(this, () => prompt(NOBODY_HERE_TEXT));
  }

  /** Revives a team; teams count from 1. */
  private revive(team: number): void {
    if (!hasRevival()) {
      buyRevivals();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(REVIVE_TEAM_TEXT),
      okHandler: Callback.of(null, () => InstanceXBLogic.sendReborn(team)),
    });
  }

  private fight(team: number): void {
    const { colId, tempId } = this.record;
    InstanceXBLogic.fight(colId, tempId, team);
    this.closeInterfaceAndRestore();
  }
}
