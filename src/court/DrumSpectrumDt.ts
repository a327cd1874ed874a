import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { scoreRowId, STEPS_PER_STAR } from './scoreRules';

type Score = Reply<'ProtoPlayer_PlayerOperateZhanguMusicScoreReq'>;

/** A musical score of the war drum. Players complete it step by step; every ten steps give a star. */
export class DrumSpectrumPartDt {
  star = 0;
  /** Steps completed within the current star, 0 to 9. */
  state = 0;
  /**
   * Players activate the six voices of a step one by one. 1 for each voice of the next step that is activated, else 0.
   */
  acts: number[] = [];
  /** Voices that the latest reply activated, as indices. The window plays their effect and empties the list. */
  changeActs: number[] = [];

  constructor(readonly index: number) {}

  get step(): number {
    return STEPS_PER_STAR * this.star + this.state;
  }

  /** Table row of the next step; undefined when the score is complete. */
  get row() {
    return TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(this.index, this.step + 1));
  }

  get isFull(): boolean {
    return !this.row;
  }
}

/**
 * All musical scores of the war drum, and the gains of the latest change. The windows show these gains and clear them.
 */
export class DrumSpectrumDt {
  dts: DrumSpectrumPartDt[] = [];
  signArr: number[] = [];
  actPropArr: string[] = [];
  upPropArr: string[] = [];
  /** What the latest change completed: 0 nothing, 1 a step, 2 a star, 3 the first star. */
  curState = 0;
  /** Index of the score to which `curState`, `actPropArr` and `upPropArr` belong; -1 for none. */
  changed = -1;
  lastResetTime = 0;
  private resets = 0;

  init(reply: Score): void {
    splitList(reply.musicScoreInfos).forEach((entry, index) => {
      const part = (this.dts[index] ??= new DrumSpectrumPartDt(index));
      const [steps, voices] = read(entry);
      part.star = Math.floor(steps / STEPS_PER_STAR);
      part.state = steps % STEPS_PER_STAR;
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
      this.curState = steps % STEPS_PER_STAR ? 1 : part.star ? 2 : 3;
    }
    // A new step starts with no voice activated.
    const before = part.step === steps ? part.acts : [];
    part.star = Math.floor(steps / STEPS_PER_STAR);
    part.state = steps % STEPS_PER_STAR;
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

  /** Number of resets done today. */
  get hasResetTime(): number {
    if (!TimeUtil.isToday(this.lastResetTime)) {
      this.lastResetTime = CharData.time;
      this.resets = 0;
    }
    return this.resets;
  }

  /** Index of the musical score with the fewest completed steps. */
  getMinIdx(): number {
    const steps = this.dts.map(({ step }) => step);
    return steps.indexOf(Math.min(...steps));
  }
}

function read(entry: string): [steps: number, voices: number[]] {
  const [steps, voices = ''] = entry.split(':');
  return [Number(steps), [...voices].map(Number)];
}
