// Loads pageLayers when the app starts. Otherwise, the first taps wouldn't be checked for double taps.
import './pageLayers';
