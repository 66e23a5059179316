// Files that the browser loads beside the app's own script.
