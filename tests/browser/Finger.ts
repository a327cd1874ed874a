import { setTimeout as pause } from 'node:timers/promises';
import type { PointData } from 'pixi.js';
import type { CDPSession, Page } from 'playwright-core';
import { seeded } from '../../src/core/seeded';
import { slip } from '../slip';

/**
 * Pages whose shorter side has fewer pixels than this count as phones. They get touch events instead of mouse events.
 */
const SMALLEST_MOUSE_SCREEN = 500;
/** Animations run three times faster in test pages, so a tap must be shorter too. */
const SPEED = 3;

type Step = 'press' | 'move' | 'lift';
const TOUCH = { press: 'touchStart', move: 'touchMove', lift: 'touchEnd' } as const;
const MOUSE = { press: 'mousePressed', move: 'mouseMoved', lift: 'mouseReleased' } as const;

/** Taps like a person: slightly off the spot and for varying times. Every run repeats the same taps. */
export class Finger {
  private readonly random = seeded(1);
  private session: Promise<CDPSession> | null = null;

  constructor(private readonly page: Page) {}

  /** Sends all steps of the tap at their times, even while the page is too busy to reply. */
  async tap(at: PointData): Promise<void> {
    const { x, y, held } = slip(this.random);
    const end = { x: at.x + x, y: at.y + y };
    const moment = held / SPEED / 2;
    await Promise.all([
      this.send('press', at),
      pause(moment).then(() => this.send('move', { x: at.x + x / 2, y: at.y + y / 2 })),
      pause(2 * moment).then(() => Promise.all([this.send('move', end), this.send('lift', end)])),
    ]);
  }

  /** Taps `times` times without a pause. */
  async tapFast(at: PointData, times: number): Promise<void> {
    for (let i = 0; i < times; i++) {
      const { x, y } = slip(this.random);
      const end = { x: at.x + x, y: at.y + y };
      await Promise.all([this.send('press', at), this.send('move', end), this.send('lift', end)]);
    }
  }

  private async send(step: Step, at: PointData): Promise<void> {
    this.session ??= this.page.context().newCDPSession(this.page);
    const session = await this.session;
    const { width, height } = this.page.viewportSize()!;
    if (Math.min(width, height) < SMALLEST_MOUSE_SCREEN)
      await session.send('Input.dispatchTouchEvent', { type: TOUCH[step], touchPoints: step === 'lift' ? [] : [at] });
    else await session.send('Input.dispatchMouseEvent', { type: MOUSE[step], ...at, button: 'left', clickCount: 1 });
  }
}
