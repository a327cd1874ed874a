import { CharData } from '../../player/CharData';
import { type Standing, tired } from './lineRules';

const SCALE = 10000;

/** Values of `state` of a group on the battlefield. */
export enum DuelState {
  NO_DUEL,
  FIGHTS,
}

/**
 * A group on the battlefield of a city: a troop group of a player or an NPC group. The server sends a group as a text with
 * its fields in a fixed order, such as "1,1001:1001:101,Wolf,50,40,0,3,…": uid, pictures, name, full and present strength,
 * battle line, grid on this line. `data` reads this text, and `groupText` writes it.
 */
export class CityWarGroupData implements Standing {
  uId: string | number = 0;
  id = '';
  /**
   * `icon`: id of the hero whose portrait is on the health bar. `res` and `armyres`: ids of the animated pictures of
   * the hero and the soldiers.
   */
  icon = 0;
  res = '1';
  armyres = '';
  /** Size of the figures, 1 for the usual one. */
  resScale = 1;
  /** Id of an attack effect, which the client does not show. */
  atkeff = '';
  name = '';
  maxhp = 0;
  hp = 0;
  /** Battle line, from 0, and the grid on it where the group stands. */
  atLine = 0;
  atGrid = 0;
  /** Grid to which the client lets the group walk next; 0 for none. */
  nextGrid = 0;
  /** `DuelState`: whether the group is fighting a duel. */
  state = 0;
  /** `Party`: the side of the group. */
  party = 0;
  /** 1 for groups of players, 0 for NPC groups. */
  type = 0;
  legionId = 0;
  kills = 0;
  playerid = 0;
  /** Fatigue code: 1000 times the kills after which the group begins to tire, plus its fatigue in percent. */
  cz = 0;
  headFrame = 0;
  /** 1 if the group is in the war, but not shown on the battlefield. */
  nodisplay = 0;
  nKXBlueStr = '';
  cityofficer = 0;
  cityofficerlv = 0;
  /** Level of the player whose group this is. */
  playerLevel = 0;
  /** Heroes of a player's group as "id_level_?_star_potential|…". */
  heroes = '';
  /** Whether this is a group of the player. */
  self = false;
  /** Pixels above the group at which effects are played. */
  height = 100;
  /** Bonuses by the skills of the group's legion, by attribute. */
  prop: Record<string, { percentageValue: number; fixedValue: number }> = {};
  /** Level of the city, which the names of NPC groups contain. */
  citylevel = 1;
  /** Pixels per millisecond; negative for defenders, who walk to the left. */
  spd = 0;

  static of(text: string): CityWarGroupData {
    const group = new CityWarGroupData();
    group.data = text;
    return group;
  }

  /** Reads a group from the text in which the server sends it. The numbers are the positions of the fields. */
  set data(text: string) {
    if (!text) return;
    const fields = text.split(',');
    const [uId, look, name] = fields;
    const at = (index: number) => Number(fields[index] || 0);
    this.setres(look);
    Object.assign(this, {
      uId,
      name,
      maxhp: at(3),
      hp: at(4),
      atLine: at(5),
      atGrid: at(6),
      state: at(7),
      party: at(8),
      type: at(9),
      legionId: at(10),
      kills: at(11),
      playerid: at(12),
      cz: at(13),
      headFrame: at(14),
      nodisplay: at(15),
      nKXBlueStr: fields[16] ?? '',
      cityofficer: at(17),
      cityofficerlv: at(18),
      playerLevel: at(19),
      heroes: fields[20] ?? '',
    });
    this.self = this.playerid > 0 && this.playerid === CharData.playerUid;
  }

  /** Sets the pictures of the group's hero and soldiers. `look`: "leader:hero:troop:scale:effect". */
  setres(look: string): void {
    const [id, res = '', armyres = '', scale, effect] = look.split(':');
    this.id = id;
    this.icon = Number(id);
    this.res = res;
    this.armyres = armyres;
    if (scale) this.resScale = Number(scale) / SCALE;
    if (effect) this.atkeff = effect;
  }

  /** Empties the record: it no longer describes a group. */
  clear(): void {
    this.uId = 0;
    this.id = '';
    this.name = '';
    this.maxhp = 0;
    this.hp = 0;
    this.atLine = 0;
    this.atGrid = 0;
    this.state = DuelState.NO_DUEL;
    this.party = 0;
    this.type = 0;
    this.prop = {};
    this.citylevel = 1;
  }

  incCz(): void {
    this.cz = tired(this.cz);
  }
}

/** The text form of a group, in which the server sends it, for a group that is neither fighting nor tired. */
export const groupText = (
  group: Record<
    'uId' | 'look' | 'name' | 'health' | 'atLine' | 'atGrid' | 'party' | 'type' | 'playerid',
    string | number
  >,
): string => {
  const { uId, look, name, health, atLine, atGrid, party, type, playerid } = group;
  const [state, legionId, kills, fatigue] = [0, 0, 0, 0];
  return [
    uId,
    look,
    name,
    health,
    health,
    atLine,
    atGrid,
    state,
    party,
    type,
    legionId,
    kills,
    playerid,
    fatigue,
  ].join();
};
