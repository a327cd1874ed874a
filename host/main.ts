import '../src/app/start';
