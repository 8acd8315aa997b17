namespace OrvelEngine {
    /// <summary>
    /// Draws one terrain's ground for one camera, from patches that halve in size from level to level. Level
    /// 0 is the finest, the last level is a single patch. Each update picks the coarsest patches whose errors
    /// stay small on the screen; then neighbours are brought within one level of each other, across terrains
    /// too.
    /// </summary>
    internal sealed class HeightmapRenderer {
        // In the order of the edge mask's bits; see PatchStripCache.
        private static readonly int[] neighborX = { -1, 1, 0, 0 };
        private static readonly int[] neighborY = { 0, 0, 1, -1 };

        private HeightmapRenderer topNeighbor;
        private HeightmapRenderer rightNeighbor;
        private HeightmapRenderer bottomNeighbor;
        private HeightmapRenderer leftNeighbor;
        // Counts the changes of all terrains' grounds.
        private static int lastRevision;
        private int revision;
        private int revisionOfNeighbors;

        // Level by level from the finest, each row by row.
        private HeightmapPatch[] patches;
        private PatchStripCache strips;
        private SplatMaterialSet splatMaterialSet;
        private int mipLevels;
        private readonly Vector3 position;

        // Set for the current camera.
        private Camera camera;
        private Vector3 cameraPosition;
        private TerrainLighting lighting = TerrainLighting.Lightmap;
        private int maximumLod;
        private bool isOrthographic;
        private float screenErrorFactor;
        private float sqrSplatDistance;
        private Material baseMapMaterial;
        private Material[,] splatMaterials;
        private int splatPassCount;
        private int layer;
        private bool castShadows;

        public TerrainData terrainData { get; }

        public HeightmapRenderer(TerrainData terrainData, Vector3 position) {
            this.terrainData = terrainData;
            this.position = position;
            Prepare();
        }

        private void Prepare() {
            mipLevels = terrainData.mipLevels;
            strips = new PatchStripCache(terrainData.heightmapPatchSize);
            splatMaterialSet = new SplatMaterialSet(terrainData);
            BuildPatches();
            revision = ++lastRevision;
        }

        public void Rebuild() {
            Cleanup();
            Prepare();
        }

        public void Cleanup() {
            ResetPatchStates();
            splatMaterialSet.Cleanup();
        }

        private void BuildPatches() {
            patches = new HeightmapPatch[terrainData.GetTotalPatchCount()];
            for (int level = 0; level <= mipLevels; ++level) {
                int side = GetPatchCountPerSide(level);
                for (int y = 0; y < side; ++y) {
                    for (int x = 0; x < side; ++x)
                        patches[GetPatchIndex(x, y, level)] =
                            new HeightmapPatch { x = x, y = y, level = level };
                }
            }
            RefreshPatchErrors();
            RefreshPatchBounds();
        }

        public void RefreshPatchErrors() {
            foreach (HeightmapPatch patch in patches)
                patch.error = terrainData.GetMaximumHeightError(patch.x, patch.y, patch.level);
        }

        public void RefreshPatchBounds() {
            foreach (HeightmapPatch patch in patches) {
                patch.bounds = terrainData.GetBounds(patch.x, patch.y, patch.level);
                patch.bounds.center += position;
            }
        }

        /// <summary>Updates the vertices of those changed patches that are drawn.</summary>
        public void RefreshPatches(int[] changed) {
            revision = ++lastRevision;
            RefreshPatchErrors();
            RefreshPatchBounds();
            foreach (int index in changed) {
                if (patches[index].meshState == PatchState.Drawn)
                    UpdateVertices(patches[index], null);
            }
        }

        public void SetNeighbors(HeightmapRenderer left, HeightmapRenderer top, HeightmapRenderer right,
                                 HeightmapRenderer bottom) {
            bool isChanged = IsNew(left, leftNeighbor) || IsNew(top, topNeighbor) ||
                             IsNew(right, rightNeighbor) || IsNew(bottom, bottomNeighbor);
            revisionOfNeighbors = lastRevision;
            leftNeighbor = left;
            topNeighbor = top;
            rightNeighbor = right;
            bottomNeighbor = bottom;
            if (!isChanged)
                return;
            foreach (HeightmapPatch patch in patches) {
                if (patch.meshState == PatchState.Drawn)
                    UpdateBorderNormals(patch);
            }
        }

        private bool IsNew(HeightmapRenderer neighbor, HeightmapRenderer before) =>
            neighbor != before || neighbor != null && neighbor.revision > revisionOfNeighbors;

        // The light at a border depends on the ground beyond it.
        private void UpdateBorderNormals(HeightmapPatch patch) {
            int last = GetPatchCountPerSide(patch.level) - 1;
            bool isAtBorder = patch.x == 0 || patch.y == 0 || patch.x == last || patch.y == last;
            if (isAtBorder && lighting != TerrainLighting.Lightmap)
                terrainData.UpdatePatchNormals(patch.mesh, patch.x, patch.y, patch.level,
                                               DataOf(leftNeighbor), DataOf(topNeighbor),
                                               DataOf(rightNeighbor), DataOf(bottomNeighbor));
        }

        private static TerrainData DataOf(HeightmapRenderer neighbor) =>
            neighbor == null ? null : neighbor.terrainData;

        private int GetPatchCountPerSide(int level) => 1 << (mipLevels - level);

        private int GetPatchIndex(int x, int y, int level) {
            int index = 0;
            for (int finer = 0; finer < level; ++finer)
                index += GetPatchCountPerSide(finer) * GetPatchCountPerSide(finer);
            return index + y * GetPatchCountPerSide(level) + x;
        }

        // Coordinates one step beyond the border refer to the neighbouring terrain. Null if there is none.
        private HeightmapPatch GetPatch(int x, int y, int level, out HeightmapRenderer owner) {
            owner = null;
            if (level < 0 || level > mipLevels)
                return null;
            int side = GetPatchCountPerSide(level);
            if (x >= 0 && x < side && y >= 0 && y < side) {
                owner = this;
                return patches[GetPatchIndex(x, y, level)];
            }
            if (x == -1 && leftNeighbor != null)
                return leftNeighbor.GetPatch(side - 1, y, level, out owner);
            if (x == side && rightNeighbor != null)
                return rightNeighbor.GetPatch(0, y, level, out owner);
            if (y == side && topNeighbor != null)
                return topNeighbor.GetPatch(x, 0, level, out owner);
            if (y == -1 && bottomNeighbor != null)
                return bottomNeighbor.GetPatch(x, side - 1, level, out owner);
            return null;
        }

        private HeightmapPatch GetPatch(int x, int y, int level) {
            HeightmapRenderer owner;
            return GetPatch(x, y, level, out owner);
        }

        private HeightmapPatch GetRootPatch() => patches[patches.Length - 1];
        private HeightmapPatch GetParent(HeightmapPatch patch) =>
            GetPatch(patch.x / 2, patch.y / 2, patch.level + 1);
        private HeightmapPatch GetChild(HeightmapPatch patch, int child) =>
            GetPatch(patch.x * 2 + child % 2, patch.y * 2 + child / 2, patch.level - 1);
        private HeightmapPatch GetNeighbor(HeightmapPatch patch, int direction,
                                           out HeightmapRenderer owner) =>
            GetPatch(patch.x + neighborX[direction], patch.y + neighborY[direction], patch.level, out owner);

        /// <summary>
        /// Selects the patches to draw, allowing an error of up to pixelError pixels on the screen.
        /// </summary>
        public void UpdateLod(Camera camera, TerrainLighting lighting, int maximumLod, float pixelError,
                              float splatDistance) {
            isOrthographic = camera.orthographic;
            // Half the height of the view, at a distance of 1 if it widens.
            float halfHeight = isOrthographic ? camera.orthographicSize
                                              : Mathf.Tan(Angles.ToRadians(camera.fieldOfView / 2));
            screenErrorFactor = camera.pixelRect.height / (2 * pixelError * halfHeight);
            if (lighting != this.lighting) {
                this.lighting = lighting;
                ResetPatchStates();
            }
            cameraPosition = camera.transform.position;
            this.maximumLod = Mathf.Clamp(maximumLod, 0, mipLevels);
            sqrSplatDistance = splatDistance * splatDistance;
            SelectLod(GetRootPatch());
        }

        private void SelectLod(HeightmapPatch patch) {
            double error = (double)screenErrorFactor * patch.error;
            // An orthographic view shows errors in the same size at every distance.
            double sqrDistance = isOrthographic ? 1 : SqrDistance(cameraPosition, patch.bounds);
            bool isTooCoarse = error * error >= sqrDistance;
            if (isTooCoarse && patch.level != maximumLod) {
                patch.state = PatchState.Split;
                for (int child = 0; child < 4; ++child)
                    SelectLod(GetChild(patch, child));
            } else {
                SetDrawn(patch);
            }
        }

        private void SetDrawn(HeightmapPatch patch) {
            patch.state = PatchState.Drawn;
            patch.useSplat = SqrDistance(cameraPosition, patch.bounds) < sqrSplatDistance;
            SetDescendantsState(patch, PatchState.None);
        }

        private void SetDescendantsState(HeightmapPatch patch, PatchState state) {
            for (int i = 0; patch.level > 0 && i < 4; ++i) {
                HeightmapPatch child = GetChild(patch, i);
                if (child.state != state) {
                    child.state = state;
                    SetDescendantsState(child, state);
                }
            }
        }

        private static float SqrDistance(Vector3 point, Bounds bounds) {
            Vector3 offset = point - bounds.center;
            float sum = 0;
            for (int axis = 0; axis < 3; ++axis) {
                float beyond = Mathf.Abs(offset[axis]) - bounds.extents[axis];
                // NaN must carry through: as 0, it would put the camera inside every patch of the finest level.
                if (!(beyond <= 0))
                    sum += beyond * beyond;
            }
            return sum;
        }

        /// <summary>
        /// Splits patches that are next to much finer ones. Call UpdateLod on all terrains first.
        /// </summary>
        public void RestrictLevelDifference() => RestrictLevelDifference(GetRootPatch());

        private void RestrictLevelDifference(HeightmapPatch patch) {
            if (patch.state == PatchState.Drawn) {
                for (int direction = 0; direction < 4; ++direction) {
                    HeightmapRenderer owner;
                    HeightmapPatch neighbor = GetNeighbor(patch, direction, out owner);
                    if (neighbor == null || neighbor.state != PatchState.None)
                        continue;
                    HeightmapPatch coarser = owner.GetParent(neighbor);
                    if (coarser != null && coarser.state == PatchState.None)
                        owner.ForceDrawn(coarser);
                }
            } else if (patch.state == PatchState.Split) {
                for (int child = 0; child < 4; ++child)
                    RestrictLevelDifference(GetChild(patch, child));
            }
        }

        // A terrain that was not updated for this camera draws nothing: it has no patch to split and stays as
        // it is.
        private void ForceDrawn(HeightmapPatch patch) {
            HeightmapPatch parent = GetParent(patch);
            if (parent == null)
                return;
            if (parent.state == PatchState.None)
                ForceDrawn(parent);
            if (parent.state != PatchState.Drawn)
                return;
            for (int child = 0; child < 4; ++child)
                SetDrawn(GetChild(parent, child));
            for (int child = 0; child < 4; ++child)
                RestrictLevelDifference(GetChild(parent, child));
            parent.state = PatchState.Split;
        }

        /// <summary>
        /// Draws the patches that were picked. Real-time shadows reach up to the fade distance.
        /// </summary>
        public void Render(Camera camera, int layer, float fadeDistance, bool castShadows) {
            this.camera = camera;
            this.layer = layer;
            this.castShadows = castShadows;
            splatMaterials = splatMaterialSet.GetSplatMaterials(lighting, fadeDistance, out splatPassCount);
            baseMapMaterial = splatMaterialSet.GetBaseMapMaterial(lighting);
            RenderPatch(GetRootPatch());
        }

        private void RenderPatch(HeightmapPatch patch) {
            switch (patch.state) {
                case PatchState.Drawn:
                    UpdateMesh(patch, GetEdgeMask(patch));
                    DrawPatch(patch);
                    if (patch.meshState == PatchState.Split)
                        ReleaseMeshesBelow(patch);
                    break;
                case PatchState.Split:
                    if (patch.meshState == PatchState.Drawn)
                        ReleaseMesh(patch);
                    for (int child = 0; child < 4; ++child)
                        RenderPatch(GetChild(patch, child));
                    break;
                default:
                    ReleaseMeshes(patch);
                    break;
            }
            patch.meshState = patch.state;
        }

        // A side without neighbour, or with one as fine or finer, keeps all its vertices.
        private int GetEdgeMask(HeightmapPatch patch) {
            int mask = 0;
            for (int direction = 0; direction < 4; ++direction) {
                HeightmapRenderer owner;
                HeightmapPatch neighbor = GetNeighbor(patch, direction, out owner);
                if (neighbor == null || neighbor.state != PatchState.None)
                    mask |= 1 << direction;
            }
            return mask;
        }

        private void UpdateMesh(HeightmapPatch patch, int edgeMask) {
            if (patch.meshState != PatchState.Drawn) {
                patch.mesh = new Mesh { hideFlags = HideFlags.Kept };
                UpdateVertices(patch, strips.GetStrip(edgeMask));
                patch.mesh.RecalculateBounds();
            } else {
                if (edgeMask != patch.edgeMask)
                    TerrainData.UpdatePatchIndicesFast(patch.mesh, strips.GetStrip(edgeMask));
                if (float.IsPositiveInfinity(patch.error))
                    UpdateVertices(patch, null);
            }
            patch.edgeMask = edgeMask;
        }

        private void UpdateVertices(HeightmapPatch patch, ushort[] strip) {
            // Only the modes that compute lighting need normals.
            bool withNormals = lighting != TerrainLighting.Lightmap;
            terrainData.UpdatePatchMesh(patch.mesh, patch.x, patch.y, patch.level, withNormals, strip);
            UpdateBorderNormals(patch);
        }

        private void DrawPatch(HeightmapPatch patch) {
            if (!patch.useSplat) {
                DrawPatch(patch, baseMapMaterial);
                return;
            }
            for (int pass = 0; pass < splatPassCount; ++pass)
                DrawPatch(patch, splatMaterials[(int)lighting, pass]);
        }

        private void DrawPatch(HeightmapPatch patch, Material material) =>
            Graphics.DrawMesh(patch.mesh, position, Quaternion.identity, material, layer, camera, 0, null,
                              castShadows, true);

        private static void ReleaseMesh(HeightmapPatch patch) {
            Object.DestroyImmediate(patch.mesh);
            patch.mesh = null;
        }

        private void ReleaseMeshes(HeightmapPatch patch) {
            if (patch.meshState == PatchState.Drawn)
                ReleaseMesh(patch);
            else if (patch.meshState == PatchState.Split)
                ReleaseMeshesBelow(patch);
            patch.meshState = PatchState.None;
        }

        private void ReleaseMeshesBelow(HeightmapPatch patch) {
            for (int child = 0; child < 4; ++child)
                ReleaseMeshes(GetChild(patch, child));
        }

        private void ResetPatchStates() {
            foreach (HeightmapPatch patch in patches) {
                if (patch.meshState == PatchState.Drawn)
                    ReleaseMesh(patch);
                patch.state = patch.meshState = PatchState.None;
            }
        }
    }
}
