import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { QF_Window } from '../../ui/framework/QF_Window';
import { Side } from '../../worldmap/cityRules';
import { showStrengths } from './strengths';
import { type CityWarInfoData, ArmyListKind } from './warRecords';

type Row = UiOf<'Common/army_row'>;

const FIGHTS_TEXT = 501103;
const WAITS_TEXT = 501104;
const DEFENDING_NPCS_TEXT = 601292;
const DEFENDING_PLAYERS_TEXT = 601293;
const ATTACKING_NPCS_TEXT = 601294;
const ATTACKING_PLAYERS_TEXT = 601295;
/** Fields of an army's text that are needed to draw it. The VIP badge after them may be missing. */
const NEEDED_FIELDS = 6;
/** Pages of the controller `c_bg`: the background of a row is the same for all rows of a side, or for every other row. */
const ATTACKERS_BACKGROUND = 2;
/** Page of the controller `c_state` in the row of a side's NPC groups. Rows of players have page 0 or 1. */
const NPC_ROW = 2;
const ROW_DISTANCE = 98;
/** Rows of a side that fit into the window at its full height. */
const MOST_ROWS = 4.4;
const LEAST_ROWS = 2;

/**
 * Reads the text of an army: "?,name,?,power,state,legion uid,vip". The fields marked "?" are not shown, and `state` is
 * 0 while the army waits.
 */
function readArmy(army: string) {
  const fields = army.split(',');
  if (fields.length < NEEDED_FIELDS) return null;
  const [, name, , power, state, legionUid, vip] = fields;
  return { name, power, isWaiting: state === '0', legionUid: Number(legionUid), vip };
}

/** Window with the armies of both sides in a city war. */
export class CityWarInfo extends QF_Window<'Common/CityWarInfo'> {
  private attackers: string[] = [];
  private defenders: string[] = [];
  private isForDefence = false;
  /** Power of the strongest army on both sides. */
  private highestPower = 1;

  constructor() {
    super('Common/CityWarInfo');
    const attack = this.view.getChild('lst_atk');
    const defence = this.view.getChild('lst_def');
    attack.setVirtual();
    defence.setVirtual();
    attack.setRenderer(this, (index: number, row: Row) =>
      this.showArmy(row, this.attackers[index], Side.ATTACK, index),
    );
    defence.setRenderer(this, (index: number, row: Row) =>
      this.showArmy(row, this.defenders[index], Side.DEFENCE, index),
    );
  }

  /** Lists the armies that the server has sent. */
  override onDisplay(record: CityWarInfoData): boolean {
    super.onDisplay(record);
    const { data, cType: kind, isForDefence } = record;
    this.attackers = data.atkGroupsInfo ?? [];
    this.defenders = data.defGroupsInfo ?? [];
    this.isForDefence = isForDefence;
    this.highestPower = Math.max(
      1,
      ...[...this.attackers, ...this.defenders].map((army) => Number(readArmy(army)?.power ?? 0)),
    );
    const { view } = this;
    view.getChild('lst_atk').numItems = this.attackers.length;
    view.getChild('lst_def').numItems = this.defenders.length;
    view.getChild('text_no_atk').visible = !this.attackers.length;
    view.getChild('text_no_def').visible = !this.defenders.length;
    view.setPage('c_type', kind);
    // The player's side is blue. By default, these are the attackers.
    view.setPage('c_turned', isForDefence);
    if (kind === ArmyListKind.WITH_STRENGTHS) this.update(data, isForDefence);
    this.showNpcGroups(data, kind === ArmyListKind.WITH_STRENGTHS);
    return true;
  }

  /** Draws a row for an army, which `readArmy` can read. */
  private showArmy(row: Row, armyText: string, side: Side, index: number): void {
    const army = readArmy(armyText);
    if (!army) return;
    const { name, power, isWaiting, legionUid, vip } = army;
    const isDefence = side === Side.DEFENCE;

    row.setPage('c_bg', (isDefence ? 0 : ATTACKERS_BACKGROUND) + (index % 2));
    row.getChild('text_zl').text = power;
    const isOnPlayersSide = isDefence === this.isForDefence;
    for (const color of ['bar_blue', 'bar_red'] as const) {
      const bar = row.getChild(color);
      bar.visible = isOnPlayersSide === (color === 'bar_blue');
      bar.max = this.highestPower;
      bar.value = Number(power);
    }
    row.setPage('c_state', isWaiting);
    row.getChild('text_state').text = TemplateReader.getLanguageById(isWaiting ? WAITS_TEXT : FIGHTS_TEXT);

    const legion = LegionData.getLegionSimpleInfo(legionUid);
    const flag = row.getChild('com_flag');
    flag.visible = !!legion;
    row.getChild('img_no_legion').visible = !legion;
    if (legion) LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
    row.getChild('text_name').text = legion ? LegionLogic.formatLegionFlagName(name, legion.strIconName) : name;
    // Shows the badges of the player's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(row, vip ?? '');
  }

  /** Shows below the players' armies how many NPC groups each side has left. With few rows, the window is lower. */
  private showNpcGroups(data: CityWarInfoData['data'], isShown: boolean): void {
    const { atkNpcNum = 0, totalAtkNpcNum = 0, defNpcNum = 0, totalDefNpcNum = 0 } = data;
    const { view, attackers, defenders } = this;
    const sides = [
      { name: 'atk', left: atkNpcNum, total: totalAtkNpcNum, isBlue: !this.isForDefence, armies: attackers },
      { name: 'def', left: defNpcNum, total: totalDefNpcNum, isBlue: this.isForDefence, armies: defenders },
    ] as const;
    const hasNpcs = (total: number) => isShown && total > 0;
    // A text stands in the first row if no players fight.
    const rowCounts = sides.map(({ armies, total }) => Math.max(1, armies.length) + Number(hasNpcs(total)));
    view.height = view.initHeight - Math.max(0, MOST_ROWS - Math.max(LEAST_ROWS, ...rowCounts)) * ROW_DISTANCE;

    for (const { name, left, total, isBlue, armies } of sides) {
      const list = view.getChild(`lst_${name}`);
      const group = view.getChild(`gro_${name}_npc`);
      group.visible = hasNpcs(total);
      const room = view.height - (view.initHeight - list.initHeight);
      list.height = group.visible ? room - ROW_DISTANCE : room;
      group.y = list.y + Math.min(Math.max(1, armies.length) * ROW_DISTANCE, room - group.height);

      const row = view.getChild(`com_${name}_npc`);
      row.setPage('c_state', NPC_ROW);
      for (const part of ['com_flag', 'img_no_legion'] as const) row.getChild(part).visible = false;
      for (const color of ['bar_blue', 'bar_red'] as const) {
        const bar = row.getChild(color);
        bar.visible = isBlue === (color === 'bar_blue');
        bar.max = total;
        bar.value = left;
      }
    }
  }

  /** Compares both sides: how many groups of players they have, and how many of their NPC groups are left. */
  private update(data: CityWarInfoData['data'], isForDefence: boolean): void {
    const { atkNpcNum = 0, totalAtkNpcNum = 0, defNpcNum = 0, totalDefNpcNum = 0 } = data;
    const { view } = this;
    showStrengths(
      view.getChild('img_bar_bg'),
      [view.getChild('bar_atk'), view.getChild('bar_def')],
      data,
      isForDefence,
    );
    const text = TemplateReader.getLanguageById2;
    view.getChild('text_atk_total').text = String(this.attackers.length + atkNpcNum);
    view.getChild('text_protect_total').text = String(this.defenders.length + defNpcNum);
    view.getChild('text_atk_npc').text = text(ATTACKING_NPCS_TEXT, atkNpcNum, totalAtkNpcNum);
    view.getChild('text_atk_player').text = text(ATTACKING_PLAYERS_TEXT, this.attackers.length);
    view.getChild('text_protect_npc').text = text(DEFENDING_NPCS_TEXT, defNpcNum, totalDefNpcNum);
    view.getChild('text_protect_player').text = text(DEFENDING_PLAYERS_TEXT, this.defenders.length);
  }
}
