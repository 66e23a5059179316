// Imports the module for its side effects. Modules with named imports are loaded at their first use, but taps must be
// checked from the start of the app.
import './pageLayers';
