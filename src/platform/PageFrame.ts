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

  /** Sets position and size in the coordinates of the game's screen. `scale` enlarges the content of the web page. */
  place(x: number, y: number, width: number, height: number, scale = 1): void {
    if (!this.frame) return;
    const box = document.getElementById('game')!.getBoundingClientRect();
    const { pixel, left, top, turn } = overPicture(box, x, y);
    Object.assign(this.frame.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width / scale}px`,
      height: `${height / scale}px`,
      transform: `${turn} scale(${pixel * scale})`,
    });
  }

  close(): void {
    this.frame?.remove();
    this.frame = null;
  }
}
