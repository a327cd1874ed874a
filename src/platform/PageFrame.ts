import { overPicture } from '../engine/overPicture';
import { frameAddress } from './openAddress';

/** A web page in a frame that covers a part of the game. */
export class PageFrame {
  private frame: HTMLIFrameElement | null = null;

  /** Opens a web page. Returns false if element `game` is missing or `address` is not a web address. */
  open(address: unknown): boolean {
    this.close();
    const url = frameAddress(address);
    const game = globalThis.document?.getElementById('game');
    if (!url || !game) return false;
    this.frame = document.createElement('iframe');
    Object.assign(this.frame.style, {
      position: 'absolute',
      border: '0',
      zIndex: '100',
      transformOrigin: '0 0',
      background: '#fff',
    });
    this.frame.src = url;
    (game.parentElement ?? document.body).append(this.frame);
    return true;
  }

  /** Sets position and size in the coordinates of the game's screen, which may be rotated on a phone. */
  place(x: number, y: number, width: number, height: number, contentScale = 1): void {
    if (!this.frame) return;
    const gameArea = document.getElementById('game')!.getBoundingClientRect();
    const { left, top, pixel: pixelsPerUnit, turn: rotation } = overPicture(gameArea, x, y);
    Object.assign(this.frame.style, {
      left: `${left}px`,
      top: `${top}px`,
      // A smaller frame that is then enlarged shows the content of the web page larger.
      width: `${width / contentScale}px`,
      height: `${height / contentScale}px`,
      transform: `${rotation} scale(${pixelsPerUnit * contentScale})`,
    });
  }

  close(): void {
    this.frame?.remove();
    this.frame = null;
  }
}
