import { guideDone } from '../../core/guide';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { getMaxLevel, levelRow } from '../artifactLevels';

/** Milliseconds in which the bar runs through all gained levels. */
const RUN_MS = 450;
const FILL_MS = 150;
/** Share of a level's time in which the bar fills. Then it stands full until the next level begins. */
const FILLING_SHARE = 0.7;
const DELAY_MS = 20;

/**
 * The experience bar of the level that all artifacts share. `update` shows the player's present experience. After a payment,
 * the bar is filled once for each gained level, and then up to the new experience.
 */
export class ArtifactLevelBar {
  /** False while the bar runs. The player cannot pay for more levels meanwhile. */
  canClick = true;
  /** Level and experience at the last `update`. */
  private lastLv = 0;
  private lastExp = 0;

  constructor(private readonly bar: UiProgressBar<'Temple/com_weaponMain.bar_exp'>) {}

  /**
   * Shows the level that all artifacts share, and the experience for the next one. With `isAnimated`, the bar runs up
   * to the new values.
   */
  update({ isAnimated }: { isAnimated: boolean }): void {
    const { ArtiLv: level, ArtiExp: experience } = Artifacts;
    const neededExperience = levelRow(level + 1)?.exp ?? 1;
    const gainedLevels = level - this.lastLv;
    const hasGained = gainedLevels > 0 || experience > this.lastExp;
    this.lastLv = level;
    this.lastExp = experience;

    const isStillRunning = !this.canClick;
    if (level >= getMaxLevel()) this.draw(1, 1, 'MAX');
    else if (!isAnimated) this.draw(experience, neededExperience, `${experience}/${neededExperience}`);
    else if (!isStillRunning) {
      this.bar.getChild('title').text = hasGained
        ? `${experience}/${neededExperience}`
        : TemplateReader.getLanguageById(Text.UPGRADE);
      this.run(gainedLevels, neededExperience);
    }
  }

  private draw(value: number, max: number, title: string): void {
    this.bar.max = max;
    this.bar.value = value;
    this.bar.getChild('title').text = title;
  }

  /**
   * Fills the bar once for each gained level, then up to the present experience. Until the end, the player cannot pay
   * for more.
   */
  private run(gainedLevels: number, neededExperience: number): void {
    const { bar } = this;
    const { ArtiExp: experience } = Artifacts;
    const hasNewLevel = gainedLevels > 0;
    this.canClick = false;

    const msPerFill = RUN_MS / (gainedLevels + 1);
    for (let i = 0; i < gainedLevels; i++)
      timer.once(i * msPerFill + 1, this, () => {
        bar.value = 0;
        bar.tweenValue(bar.max, msPerFill * FILLING_SHARE);
      });

    const lastFillStart = gainedLevels * msPerFill + DELAY_MS;
    const lastFillMs = hasNewLevel ? msPerFill : FILL_MS;
    timer.once(lastFillStart, this, () => {
      bar.max = neededExperience;
      if (hasNewLevel) bar.value = 0;
      bar.tweenValue(experience, lastFillMs);
    });
    timer.once(lastFillStart + lastFillMs, this, () => {
      bar.getChild('title').text = `${Artifacts.ArtiExp}/${bar.max}`;
      this.canClick = true;
      // Ends the tutorial step that has led the player here.
      if (SysGameConfig.GUIDE_ONGOING) guideDone();
    });
  }

  /** Ends the animation when the page closes. */
  stop(): void {
    timer.clearAll(this);
    Tween.clearAll(this.bar);
    this.canClick = true;
  }
}
