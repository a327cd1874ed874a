import { setTimeout as pause } from 'node:timers/promises';
import type { PointData } from 'pixi.js';
import type { CDPSession, Page } from 'playwright-core';
import { seeded } from '../../src/core/seeded';
import { slip } from '../slip';

/** Smaller pages are those of phones, which are touched. */
const SMALLEST_DESK = 500;
/** The time of a tap passes as fast as all time in the pages of tests. */
const SPEED = 3;

/** Taps as people do, in the same way in each run. */
export class Finger {
  private readonly random = seeded(1);
  private session: Promise<CDPSession> | null = null;

  constructor(private readonly page: Page) {}

  async tap(at: PointData): Promise<void> {
    const { x, y, held } = slip(this.random);
    const moment = held / SPEED / 2;
    await this.press(at);
    await pause(moment);
    await this.move({ x: at.x + x / 2, y: at.y + y / 2 });
    await this.move({ x: at.x + x, y: at.y + y });
    await pause(moment);
    await this.lift();
  }

  /** Again and again without a new thought. */
  async tapFast(at: PointData, times: number): Promise<void> {
    for (let i = 0; i < times; i++) {
      const { x, y } = slip(this.random);
      await Promise.all([this.press(at), this.move({ x: at.x + x, y: at.y + y }), this.lift()]);
    }
  }

  private get isTouch(): boolean {
    const { width, height } = this.page.viewportSize()!;
    return Math.min(width, height) < SMALLEST_DESK;
  }

  private press(at: PointData): Promise<unknown> {
    return this.isTouch
      ? this.touch('touchStart', at)
      : Promise.all([this.page.mouse.move(at.x, at.y), this.page.mouse.down()]);
  }

  private move(at: PointData): Promise<unknown> {
    return this.isTouch ? this.touch('touchMove', at) : this.page.mouse.move(at.x, at.y);
  }

  private lift(): Promise<unknown> {
    return this.isTouch ? this.touch('touchEnd') : this.page.mouse.up();
  }

  private async touch(type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: PointData[]): Promise<void> {
    this.session ??= this.page.context().newCDPSession(this.page);
    await (await this.session).send('Input.dispatchTouchEvent', { type, touchPoints });
  }
}
