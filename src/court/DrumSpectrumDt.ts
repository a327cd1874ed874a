import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { scoreRowId, STEPS } from './scoreRules';

type Score = Reply<'ProtoPlayer_PlayerOperateZhanguMusicScoreReq'>;

/** One score of the war drum. */
export class DrumSpectrumPartDt {
  star = 0;
  /** Steps within the star. */
  state = 0;
  /** Voices of this step, 1 when they sing. */
  acts: number[] = [];
  /** Those that have begun to sing with the latest answer. */
  changeActs: number[] = [];

  constructor(readonly index: number) {}

  get step(): number {
    return STEPS * this.star + this.state;
  }

  /** The row of the step that comes next, nothing when the score is complete. */
  get row() {
    return TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(this.index, this.step + 1));
  }

  get isFull(): boolean {
    return !this.row;
  }
}

/** All scores, and what the latest step has brought; windows take that and empty it. */
export class DrumSpectrumDt {
  dts: DrumSpectrumPartDt[] = [];
  signArr: number[] = [];
  actPropArr: string[] = [];
  upPropArr: string[] = [];
  /** 0 nothing, 1 a step, 2 a star, 3 the first star. */
  curState = 0;
  /** The score that these belong to. */
  changed = -1;
  lastResetTime = 0;
  private resets = 0;

  init(reply: Score): void {
    splitList(reply.musicScoreInfos).forEach((entry, index) => {
      const part = (this.dts[index] ??= new DrumSpectrumPartDt(index));
      const [steps, voices] = read(entry);
      part.star = Math.floor(steps / STEPS);
      part.state = steps % STEPS;
      part.acts = voices;
    });
    this.readSigns(reply);
  }

  update(reply: Score): void {
    const part = this.dts[reply.type - 1];
    const [steps, voices] = read(reply.musicScoreInfos);
    if (this.changed !== part.index) {
      this.actPropArr = [];
      this.upPropArr = [];
      this.changed = part.index;
    }
    this.curState = 0;
    if (part.step < steps) {
      const done = TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(part.index, steps));
      this.upPropArr.push(...splitList(done?.upprop));
      this.curState = steps % STEPS ? 1 : part.star ? 2 : 3;
    }
    // A new step begins with silent voices.
    const before = part.step === steps ? part.acts : [];
    part.star = Math.floor(steps / STEPS);
    part.state = steps % STEPS;
    voices.forEach((sings, place) => {
      if (!sings || before[place]) return;
      this.actPropArr.push(...splitList((part.row as Record<string, unknown> | undefined)?.[`prop${place + 1}`]));
      part.changeActs.push(place);
    });
    part.acts = voices;
    this.readSigns(reply);
  }

  private readSigns({ sign, hasResets }: Score): void {
    this.signArr = sign.split(':').map(Number);
    this.lastResetTime = Math.floor(num(hasResets) / 1000);
    this.resets = num(hasResets) % 1000;
  }

  /** Resets done today. */
  get hasResetTime(): number {
    if (!TimeUtil.isToday(this.lastResetTime)) {
      this.lastResetTime = CharData.time;
      this.resets = 0;
    }
    return this.resets;
  }

  /** The score that is behind the others. */
  getMinIdx(): number {
    const steps = this.dts.map(({ step }) => step);
    return steps.indexOf(Math.min(...steps));
  }
}

function read(entry: string): [steps: number, voices: number[]] {
  const [steps, voices = ''] = entry.split(':');
  return [Number(steps), [...voices].map(Number)];
}
