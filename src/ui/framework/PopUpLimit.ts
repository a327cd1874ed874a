import { ManageBasis } from '../../core/ManageBasis';

const SECONDS_BETWEEN_POPUPS = 300;

/**
 * Limits how often windows open that the player did not ask for, such as advertisements of events: after the first few
 * since the login, only one every five minutes.
 */
export class PopUpLimit {
  /** Number of these pop-ups since the login, and the server time of the last one. */
  private count = 0;
  private lastTime = 0;

  constructor(private readonly firstFew: number) {}

  admitsAnother(): boolean {
    return this.count < this.firstFew || ManageBasis.CharData.time - this.lastTime >= SECONDS_BETWEEN_POPUPS;
  }

  countPopUp(): void {
    this.count++;
    this.lastTime = ManageBasis.CharData.time;
  }

  /** Called when the player logs out. */
  clear(): void {
    this.count = 0;
  }
}
