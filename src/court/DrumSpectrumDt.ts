import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import type { Reply } from '../proto/Proto';
import { scoreRowId, STEPS_PER_STAR } from './scoreRules';
import { columnText } from '../core/columnText';

type Score = Reply<'ProtoPlayer_PlayerOperateZhanguMusicScoreReq'>;

/**
 * A musical score of the war drum. Each step has six voices, which the player activates one by one; then he completes the
 * step. Every ten steps give a star. Voices and steps raise attributes.
 */
export class DrumSpectrumPartDt {
  star = 0;
  /** Steps that the player has completed since the latest star, 0 to 9. `step` counts all of them. */
  state = 0;
  /** 1 for each voice of the next step that is activated, else 0. */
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

/** What a change of a musical score has completed. */
export enum Completed {
  NOTHING,
  STEP,
  STAR,
  FIRST_STAR,
}

/**
 * All musical scores of the war drum, and what the latest change has brought. `update` collects that until a window
 * shows it and clears it: `DrumSpectrum` the gains of voices, `SpectrumLayer` those of steps.
 */
export class DrumSpectrumDt {
  /** The musical scores by their index, from 0. */
  dts: DrumSpectrumPartDt[] = [];
  /** 1 for each musical score that the player has unlocked, else 0. */
  signArr: number[] = [];

  // What the latest change has brought

  /** Index of the changed score; -1 for none. */
  changed = -1;
  /** What the change has completed, as a value of `Completed`. */
  curState: number = Completed.NOTHING;
  /** Attributes gained by activated voices. */
  actPropArr: string[] = [];
  /** Attributes gained by completed steps. */
  upPropArr: string[] = [];

  /** Time of the latest reset of a score, in seconds. */
  lastResetTime = 0;
  /** Resets on the day of `lastResetTime`. `hasResetTime` returns those of today. */
  private resets = 0;

  /** Stores all musical scores as the server has sent them. */
  init(reply: Score): void {
    splitList(reply.musicScoreInfos).forEach((entry, index) => {
      const score = (this.dts[index] ??= new DrumSpectrumPartDt(index));
      const [steps, activatedVoices] = read(entry);
      setSteps(score, steps);
      score.acts = activatedVoices;
    });
    this.storeUnlocksAndResets(reply);
  }

  /**
   * Stores the musical score that the player has just changed, and collects the attributes that he has gained with it,
   * so that the windows can show them.
   */
  update(reply: Score): void {
    const score = this.dts[reply.type - 1];
    const [steps, voices] = read(reply.musicScoreInfos);
    const hasChangedAnother = this.changed !== score.index;
    if (hasChangedAnother) {
      // The windows show the gains of one score only.
      this.actPropArr = [];
      this.upPropArr = [];
      this.changed = score.index;
    }

    this.curState = completedBy(score, steps);
    if (steps !== score.step) {
      const reachedStep = TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(score.index, steps));
      if (this.curState !== Completed.NOTHING) this.upPropArr.push(...splitList(reachedStep?.upprop));
      setSteps(score, steps);
      // A new step starts with no voice activated.
      score.acts = [];
    }

    // Since `setSteps`, this is the step to which the voices belong.
    const { row: nextStep } = score;
    voices.forEach((isActivated, voice) => {
      const isNew = isActivated && !score.acts[voice];
      if (!isNew) return;
      this.actPropArr.push(...splitList(columnText(nextStep, `prop${voice + 1}`)));
      score.changeActs.push(voice);
    });
    score.acts = voices;
    this.storeUnlocksAndResets(reply);
  }

  /** `hasResets` is the time of the latest reset in seconds × 1000, plus the number of resets on that day. */
  private storeUnlocksAndResets({ sign, hasResets }: Score): void {
    this.signArr = sign.split(':').map(Number);
    this.lastResetTime = Math.floor(num(hasResets) / 1000);
    this.resets = num(hasResets) % 1000;
  }

  /** Number of resets done today. */
  get hasResetTime(): number {
    return TimeUtil.isToday(this.lastResetTime) ? this.resets : 0;
  }

  /** Index of the musical score with the fewest completed steps. */
  getMinIdx(): number {
    const steps = this.dts.map(({ step }) => step);
    return steps.indexOf(Math.min(...steps));
  }
}

/** What a score completes when it gets this number of steps. After a reset there are fewer than before. */
function completedBy(score: DrumSpectrumPartDt, steps: number): Completed {
  if (steps <= score.step) return Completed.NOTHING;
  const completesStar = steps % STEPS_PER_STAR === 0;
  if (!completesStar) return Completed.STEP;
  return score.star ? Completed.STAR : Completed.FIRST_STAR;
}

function setSteps(score: DrumSpectrumPartDt, steps: number): void {
  score.star = Math.floor(steps / STEPS_PER_STAR);
  score.state = steps % STEPS_PER_STAR;
}

/** Reads the state of a score, such as "12:101000": 12 completed steps, first and third voice activated. */
function read(entry: string): [steps: number, voices: number[]] {
  const [steps, voices = ''] = entry.split(':');
  return [Number(steps), [...voices].map(Number)];
}
