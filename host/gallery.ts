import '../tests/gallery/gallery';
