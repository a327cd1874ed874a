import { BattleConfig } from './BattleConfig';
import { BattleLog } from './BattleLog';
import { BattleTemplate } from './BattleTemplate';
import type { Row } from './types';
import type { UnitAttributes, UnitInfo } from './UnitAttributes';

// The first values of a new unit. `copyRecord` copies those from its record in the setup, then `readTableRow` those from
// its table row.

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, UNIT_TYPE_MOUNT } = BattleConfig;
const { HERO, ARMY, HORSE, HERO_JOB } = BattleTemplate.TABLES;
/** The tables with the units of each type. Weapons, drums, equipment and kings have no rows there. */
const TABLES_BY_TYPE = new Map<number, typeof HERO | typeof ARMY | typeof HORSE>([
  [UNIT_TYPE_HERO, HERO],
  [UNIT_TYPE_SOLDIER, ARMY],
  [UNIT_TYPE_MOUNT, HORSE],
]);

/** Columns with numbers that are copied as they are. */
const COPIED_COLUMNS = ['radius', 'atkDis', 'atkframe', 'job', 'profession', 'country', 'sex', 'faceTo'] as const;

/** Copies all fields of the record, and the attributes in its `props`, to the unit. */
export function copyRecord(unit: UnitAttributes, record: UnitInfo): void {
  const fields = [...Object.entries(record), ...Object.entries(record.props ?? {})];
  for (const [name, value] of fields) {
    // The setup chooses these names. They may add fields to the unit, but must not replace its methods.
    const isAllowed = name !== '__proto__' && typeof (unit as Row)[name] !== 'function';
    if (isAllowed && value !== undefined) (unit as Row)[name] = value;
  }
}

/** Copies the values of the unit's table row. */
export function readTableRow(unit: UnitAttributes): void {
  const { type, defId } = unit;
  const table = TABLES_BY_TYPE.get(type);
  const row: Row | undefined = table && BattleTemplate.getTemplateById(table, defId);
  if (!row) {
    BattleLog.log(BattleLog.LOG_ERROR, BattleLog.TYPE_UNIT_DATA, ['武将士兵坐骑为空 type:', type, 'id:', defId]);
    return;
  }
  if (!unit.name) unit.name = String(row.name);
  if (type === UNIT_TYPE_HERO) unit.potential = Number(row.potential);
  if (type === UNIT_TYPE_SOLDIER) unit.potential = Number(row.quality);
  // Mounts only charge across the field: they need no other values.
  if (type === UNIT_TYPE_MOUNT) unit.spd = Number(row.spd);
  else readFighter(unit, row);
}

/** Copies the values of a hero or a soldier unit, and those of its job. */
function readFighter(unit: UnitAttributes, row: Row): void {
  for (const column of COPIED_COLUMNS) unit[column] = Number(row[column]) || 0;
  unit.atkDisBase = unit.atkDis;
  unit.skillAct = row.skillAct ?? '';
  unit.atkRange = Number(row.type);

  [unit.width_half, unit.height] = String(row.size).split(',').map(Number);
  // "x,y|x,y|…"
  if (row.skPt)
    unit.skPtArr = String(row.skPt)
      .split('|')
      .map((point) => point.split(',').map(Number));

  const job = BattleTemplate.getTemplateById(HERO_JOB, unit.job);
  if (job) {
    unit.realJob = Number(job.realJob);
    unit.restraintId = Number(job.restraintId);
  } else BattleLog.log(BattleLog.LOG_ERROR, BattleLog.TYPE_UNIT_DATA, ['job:', unit.job, 'Temp表为空']);
  unit.refreshHprate();
}
