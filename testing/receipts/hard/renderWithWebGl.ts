export type Place = [x: number, y: number];

/** A printed receipt. */
export interface Sheet {
  png: string;
  /** Its lower right corner, in millimetres from its middle. */
  end: Place;
}

interface Plate {
  shaders: [string, string];
  sheets: Sheet[];
  size: Place;
  toPhoto: number[];
  motion?: Place;
  quality: number;
}

/** Runs in the page: has the graphics card colour the photo, strip by strip, and gives the JPEG. */
export async function develop({ shaders, sheets, size, toPhoto, motion, quality }: Plate): Promise<string> {
  const [width, height] = size;
  const rows = 1000;
  const gl = new OffscreenCanvas(width, rows).getContext('webgl2')!;
  const program = gl.createProgram();
  for (const [n, kind] of [gl.VERTEX_SHADER, gl.FRAGMENT_SHADER].entries()) {
    const shader = gl.createShader(kind)!;
    gl.shaderSource(shader, shaders[n]!);
    gl.compileShader(shader);
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader)!);
    gl.attachShader(program, shader);
  }
  gl.linkProgram(program);
  // biome-ignore lint/correctness/useHookAtTopLevel: no hook of React's.
  gl.useProgram(program);
  const at = gl.getUniformLocation.bind(gl, program);

  for (const [n, { png, end }] of sheets.entries()) {
    const file = await fetch(`data:image/png;base64,${png}`);
    gl.activeTexture(gl.TEXTURE0 + n);
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture());
    const picture = await createImageBitmap(await file.blob());
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
    gl.uniform1i(at(n === 0 ? 'print' : 'otherPrint'), n);
    gl.uniform2fv(at(n === 0 ? 'end' : 'otherEnd'), end);
  }
  gl.uniformMatrix3fv(at('toPhoto'), false, toPhoto);
  gl.uniform2fv(at('size'), size);
  gl.uniform1f(at('rows'), rows);

  const photo = new OffscreenCanvas(width, height);
  const context = photo.getContext('2d')!;
  for (let top = 0; top < height; top += rows) {
    gl.uniform1f(at('top'), top);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    context.drawImage(gl.canvas, 0, top);
  }
  // A moving hand lays the same picture over itself, further and further away.
  context.globalAlpha = 0.5;
  for (const part of [1 / 7, 2 / 7, 4 / 7]) {
    if (motion) context.drawImage(photo, motion[0] * part, motion[1] * part);
  }
  const file = await photo.convertToBlob({ type: 'image/jpeg', quality });
  const bytes = new Uint8Array(await file.arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
