import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import type { Messages } from '../generated/proto/messages';

type WireProc = Messages['ProtoPlayer.PlayerFuncMissProc'];

/** One task of a function's mission. */
export interface FuncMissProcUnit {
  /** 1 = done. */
  state: number;
  proc: number;
  /** Its goal, where the server tells it. */
  tar: number;
}

/** How far the tasks of one mission are. */
export class FuncMissProc {
  units: FuncMissProcUnit[] = [];

  update(wire: WireProc): void {
    this.units = wire.proc.map(({ unit }) => ({ state: num(unit.s), proc: num(unit.p), tar: num(unit.t) }));
  }

  /** Tells of the tasks that have just been done. */
  MissAchieveTips(wire: WireProc, officerLevelId: number): void {
    const texts = (TemplateReader.getTemplateById('CityOfficerLevel', officerLevelId)?.desc ?? '').split('|');
    wire.proc.forEach(({ unit }, i) => {
      if (this.units[i]?.state || num(unit.s) !== 1) return;
      openPanel(PanelManageIdx.COMMON_ACHIEVE, { strTitle: (texts[i] ?? '').replace('{s1}/', ''), tab: 1 });
    });
  }
}

/** The missions of one function, by the id of their row. */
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
