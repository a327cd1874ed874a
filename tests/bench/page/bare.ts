import { Application, Text } from 'pixi.js';

// The least that a page with PixiJS can be: a renderer and one text on the screen.
const app = new Application();
await app.init({ width: innerWidth, height: innerHeight, background: '#10151c' });
document.body.append(app.canvas);
app.stage.addChild(new Text({ text: 'Ready', style: { fill: 'white' } }));
app.render();
Object.assign(window, { shownAfter: performance.now() });
