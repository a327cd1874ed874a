import { setTimeout as pause } from 'node:timers/promises';
import type { PointData } from 'pixi.js';
import type { CDPSession, Page } from 'playwright-core';
import { seeded } from '../../src/core/seeded';
import { slip } from '../slip';

/** Smaller pages are those of phones, which are touched; others have a mouse. */
const SMALLEST_DESK = 500;
/** A tap takes its time as all does in the pages of tests. */
const SPEED = 3;

type Step = 'press' | 'move' | 'lift';
const TOUCH = { press: 'touchStart', move: 'touchMove', lift: 'touchEnd' } as const;
const MOUSE = { press: 'mousePressed', move: 'mouseMoved', lift: 'mouseReleased' } as const;

/** Taps as people do, in the same way in each run. */
export class Finger {
  private readonly random = seeded(1);
  private session: Promise<CDPSession> | null = null;

  constructor(private readonly page: Page) {}

  /** It does not wait for a page that is busy. */
  async tap(at: PointData): Promise<void> {
    const { x, y, held } = slip(this.random);
    const end = { x: at.x + x, y: at.y + y };
    const moment = held / SPEED / 2;
    await Promise.all([
      this.do('press', at),
      pause(moment).then(() => this.do('move', { x: at.x + x / 2, y: at.y + y / 2 })),
      pause(2 * moment).then(() => Promise.all([this.do('move', end), this.do('lift', end)])),
    ]);
  }

  /** Again and again without a new thought. */
  async tapFast(at: PointData, times: number): Promise<void> {
    for (let i = 0; i < times; i++) {
      const { x, y } = slip(this.random);
      const end = { x: at.x + x, y: at.y + y };
      await Promise.all([this.do('press', at), this.do('move', end), this.do('lift', end)]);
    }
  }

  private async do(step: Step, at: PointData): Promise<void> {
    this.session ??= this.page.context().newCDPSession(this.page);
    const session = await this.session;
    const { width, height } = this.page.viewportSize()!;
    if (Math.min(width, height) < SMALLEST_DESK)
      await session.send('Input.dispatchTouchEvent', { type: TOUCH[step], touchPoints: step === 'lift' ? [] : [at] });
    else await session.send('Input.dispatchMouseEvent', { type: MOUSE[step], ...at, button: 'left', clickCount: 1 });
  }
}
