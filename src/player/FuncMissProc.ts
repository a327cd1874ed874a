import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

type WireProc = Messages['ProtoPlayer.PlayerFuncMissProc'];

/** Page of the achievement banner for a task of an office. */
const OFFICE_TASK = 1;

/** A task of a mission. */
export interface FuncMissProcUnit {
  /** 1 if the task is done. */
  state: number;
  proc: number;
  /** Value that `proc` must reach, if the server sends it. */
  tar: number;
}

/** The progress of a mission's tasks. */
export class FuncMissProc {
  units: FuncMissProcUnit[] = [];

  update(wire: WireProc): void {
    this.units = wire.proc.map(({ unit }) => ({ state: num(unit.s), proc: num(unit.p), tar: num(unit.t) }));
  }

  /** Shows a banner for each task of an office that is done now and was not done before. */
  MissAchieveTips(wire: WireProc, officerLevelId: number): void {
    // `desc` has the texts of all tasks, each with its progress: "Battles won: {s1}/40|…".
    const texts = (TemplateReader.getTemplateById('CityOfficerLevel', officerLevelId)?.desc ?? '').split('|');
    for (const [i, { unit }] of wire.proc.entries()) {
      const wasDone = !!this.units[i]?.state;
      const isDone = num(unit.s) === 1;
      if (wasDone || !isDone) continue;
      const goal = (texts[i] ?? '').replace('{s1}/', '');
      openPanel(PanelManageIdx.COMMON_ACHIEVE, { strTitle: goal, tab: OFFICE_TASK });
    }
  }
}

/** The missions of a game feature, by the id of their table row. */
export class FuncMiss {
  readonly procs = new Map<number, FuncMissProc>();

  update(wire: Messages['ProtoPlayer.PlayerFuncMiss']): void {
    for (const [id, proc] of Object.entries(wire.miss)) {
      let known = this.procs.get(Number(id));
      if (!known) this.procs.set(Number(id), (known = new FuncMissProc()));
      known.update(proc);
    }
  }
}
