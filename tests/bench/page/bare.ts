import { Application, Text } from 'pixi.js';

// The smallest possible page with PixiJS: a renderer and one text.
const app = new Application();
await app.init({ width: innerWidth, height: innerHeight, background: '#10151c' });
document.body.append(app.canvas);
app.stage.addChild(new Text({ text: 'Ready', style: { fill: 'white' } }));
app.render();
Object.assign(window, { shownAfter: performance.now() });
